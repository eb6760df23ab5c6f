/**
 * Signed URLs for the pictures of people, groups, channels and products. Lists request many at once, so the requests
 * are batched. The URLs survive a restart, because even expired ones identify pictures in the image cache.
 */
import { supabase } from '@/foundation/backend/backend';
import { SUPABASE_URL } from '@/foundation/backend/settings';
import { lateWriter, readRecord } from '@/media/storedRecord';

const BUCKET = 'avatars';
const KEY = 'ruzuvavi.avatarUrls';
const LIFE_SECONDS = 86_400;
const USED_MS = 82_800_000;
const MOST_LINKS = 400;
const COLLECT_MS = 30;
const PATHS_PER_CALL = 100;

interface Link {
  url: string;
  /** Device time until which the URL counts as valid. */
  until: number;
}

/** Ordered by age, newest last. */
const links = new Map<string, Link>();

const saveSoon = lateWriter(KEY, () => {
  for (const path of [...links.keys()].slice(0, -MOST_LINKS)) links.delete(path);
  return Object.fromEntries(links);
});

function remember(path: string, url: string) {
  links.delete(path);
  links.set(path, { url, until: Date.now() + USED_MS });
  saveSoon();
}

const loaded = readRecord<Partial<Link> | null>(KEY).then((stored) => {
  for (const [path, link] of Object.entries(stored)) {
    if (typeof link?.url === 'string' && typeof link.until === 'number') links.set(path, link as Link);
  }
});

interface Ask {
  promise: Promise<string>;
  resolve: (url: string) => void;
  reject: (error: unknown) => void;
}

let waiting = new Map<string, Ask>();
const asks = new Map<string, Ask>();

function startAsk(path: string): Ask {
  const ask = {} as Ask;
  ask.promise = new Promise<string>((resolve, reject) => Object.assign(ask, { resolve, reject })).finally(() =>
    asks.delete(path),
  );
  if (waiting.size === 0) setTimeout(askTogether, COLLECT_MS);
  waiting.set(path, ask);
  asks.set(path, ask);
  return ask;
}

async function askTogether() {
  const batch = [...waiting];
  waiting = new Map();
  for (let from = 0; from < batch.length; from += PATHS_PER_CALL)
    await askFor(batch.slice(from, from + PATHS_PER_CALL));
}

async function askFor(slice: [string, Ask][]) {
  const storage = supabase.storage.from(BUCKET);
  const paths = slice.map(([path]) => path);
  const { data, error } = await storage
    .createSignedUrls(paths, LIFE_SECONDS)
    .catch((failure: unknown) => ({ data: null, error: failure }));
  if (!Array.isArray(data)) {
    for (const [, ask] of slice) ask.reject(error ?? new Error('no links'));
    return;
  }
  const answered = new Map(data.map((entry) => [entry.path, entry.error ? null : entry.signedUrl]));
  await Promise.all(
    slice.map(async ([path, ask]) => {
      const url = answered.get(path) || (await askAlone(path));
      if (!url) return ask.reject(new Error('no link'));
      remember(path, url);
      ask.resolve(url);
    }),
  );
}

const askAlone = (path: string): Promise<string | undefined> =>
  supabase.storage
    .from(BUCKET)
    .createSignedUrl(path, LIFE_SECONDS)
    .then(
      ({ data }) => data?.signedUrl,
      () => undefined,
    );

/** The URL, if it is still valid. */
export function knownAvatarUrl(path: string): string | undefined {
  const link = links.get(path);
  return link && link.until > Date.now() ? link.url : undefined;
}

export async function freshAvatarUrl(path: string): Promise<string> {
  await loaded;
  return knownAvatarUrl(path) ?? (asks.get(path) ?? startAsk(path)).promise;
}

/** The last URL, even if it has expired: the image cache may still hold its picture. */
export const lastAvatarUrl = (path: string): string | undefined => links.get(path)?.url;

/** Without a known URL, gives one that opens nothing and only identifies a picture in the image cache. */
export const displayAvatarUrl = (path: string): string =>
  lastAvatarUrl(path) ?? `${SUPABASE_URL}/storage/v1/object/sign/${BUCKET}/${encodeURI(path)}`;
