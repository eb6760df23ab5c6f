/** Signed links, which give access to a stored file for a day. A link is reused while it is valid. */

import { supabase } from '@/foundation/backend/backend';
import { onActiveUid } from '@/foundation/stores/account';
import { isGone, noteGone } from './goneMedia';

export const CHAT_BUCKET = 'chat-media';

const HOLDS_SECONDS = 86_400;
const REUSE_MS = 82_800_000;

/** The backend no longer has the file. */
export class MediaGoneError extends Error {
  override name = 'MediaGoneError';
  constructor() {
    super('media no longer available');
  }
}

export const isMediaGone = (error: unknown): error is MediaGoneError => error instanceof MediaGoneError;

/** Whether an error of the storage service means that the file doesn't exist. */
export function isNotFoundError(error: unknown): boolean {
  if (typeof error !== 'object' || error === null) return false;
  const { message, error: name, status, statusCode } = error as Record<string, unknown>;
  const text = [message, name].filter((part) => typeof part === 'string').join(' ');
  // Without its bucket the backend isn't set up, and the file may still appear.
  if (/bucket not found/i.test(text)) return false;
  if (String(statusCode) === '404' || String(status) === '404') return true;
  return /object not found|not_found|no such (key|object)|\b404\b/i.test(text);
}

const links = new Map<string, { url: Promise<string>; until: number }>();
// A link has the access rights of the user who requested it.
onActiveUid(() => links.clear());

const isSignedIn = () =>
  supabase.auth.getSession().then(
    ({ data }) => data.session !== null,
    () => false,
  );

async function newLink(bucket: string, path: string): Promise<string> {
  const { data, error } = await supabase.storage.from(bucket).createSignedUrl(path, HOLDS_SECONDS);
  if (data?.signedUrl) return data.signedUrl;
  // For a visitor without a session, every file looks missing.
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
  const link = { url: newLink(bucket, path), until: Date.now() + REUSE_MS };
  links.set(key, link);
  link.url.catch(() => {
    if (links.get(key) === link) links.delete(key);
  });
  return link.url;
}

/** Asks the backend again whether the file is gone. Without a response, the file counts as existing. */
export async function checkGone(path: string, bucket: string = CHAT_BUCKET): Promise<boolean> {
  links.delete(`${bucket}/${path}`);
  return signed(bucket, path).then(() => false, isMediaGone);
}
