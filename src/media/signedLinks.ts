/** Links by which stored files can be read for a day; one that was given is used again as long as it holds. */

import { supabase } from '@/foundation/backend/backend';
import { onActiveUid } from '@/foundation/stores/account';
import { isGone, noteGone } from './goneMedia';

export const CHAT_BUCKET = 'chat-media';

const HOLDS_SECONDS = 86_400;
const USED_MS = 82_800_000;

/** The backend no longer has the file. */
export class MediaGoneError extends Error {
  override name = 'MediaGoneError';
  constructor() {
    super('media no longer available');
  }
}

export const isMediaGone = (error: unknown): error is MediaGoneError => error instanceof MediaGoneError;

/** Whether an error of the storage service says that there is no such file. */
export function isNotFoundError(error: unknown): boolean {
  if (typeof error !== 'object' || error === null) return false;
  const { message, error: name, status, statusCode } = error as Record<string, unknown>;
  const text = [message, name].filter((part) => typeof part === 'string').join(' ');
  // Then the backend lacks its set-up; the file may well come back.
  if (/bucket not found/i.test(text)) return false;
  if (String(statusCode) === '404' || String(status) === '404') return true;
  return /object not found|not_found|no such (key|object)|\b404\b/i.test(text);
}

const links = new Map<string, { url: Promise<string>; until: number }>();
// A link carries the right of whoever asked for it.
onActiveUid(() => links.clear());

const isSignedIn = () =>
  supabase.auth.getSession().then(
    ({ data }) => data.session !== null,
    () => false,
  );

async function newLink(bucket: string, path: string): Promise<string> {
  const { data, error } = await supabase.storage.from(bucket).createSignedUrl(path, HOLDS_SECONDS);
  if (data?.signedUrl) return data.signedUrl;
  // To a visitor every file looks missing.
  if (isNotFoundError(error) && (await isSignedIn())) {
    noteGone(bucket, path);
    throw new MediaGoneError();
  }
  throw error ?? new Error('no link');
}

export async function signed(bucket: string, path: string): Promise<string> {
  if (await isGone(bucket, path)) throw new MediaGoneError();
  const key = `${bucket}/${path}`;
  const known = links.get(key);
  if (known && known.until > Date.now()) return known.url;
  const link = { url: newLink(bucket, path), until: Date.now() + USED_MS };
  links.set(key, link);
  link.url.catch(() => {
    if (links.get(key) === link) links.delete(key);
  });
  return link.url;
}

/** Asks anew whether the file is still there; without an answer it counts as there. */
export async function checkGone(path: string, bucket: string = CHAT_BUCKET): Promise<boolean> {
  links.delete(`${bucket}/${path}`);
  return signed(bucket, path).then(() => false, isMediaGone);
}
