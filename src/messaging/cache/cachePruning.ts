/** Limits the cached message pages: only recent chats keep theirs, and each page has a maximum size. */

import { logFailure } from '@/foundation/errors';
import { activeUid } from '@/foundation/stores/account';
import { keyValue } from '@/platform/keyValue';
import { msgsKeyInfo } from './pageKeys';

const KEEP_CHATS = 30;
/** Number of chats to keep for each account that isn't active. */
const KEEP_OTHER_CHATS = 10;
/** Maximum size of a page, in characters. */
export const MAX_CHAT_BYTES = 122_880;

const READ_AT_ONCE = 8;
const START_UP_MS = 4000;
const HEAD = 4096;

interface CachedPage {
  key: string;
  /** Null for pages of older versions, whose keys have no account. */
  uid: string | null;
  size: number;
  /** Time of the newest message; empty when there is none. */
  last: string;
}

/** Pages are sorted newest first, so the first time in the text belongs to the newest message. */
const newestAt = (page: string): string => /"created_at":"([^"]{10,40})"/.exec(page.slice(0, HEAD))?.[1] ?? '';

function planPrune(
  pages: readonly CachedPage[],
  activeUser: string,
  { keepChats = KEEP_CHATS, keepOther = KEEP_OTHER_CHATS, maxBytes = MAX_CHAT_BYTES } = {},
): { remove: string[]; trim: string[] } {
  const accounts = new Map<string, CachedPage[]>();
  for (const page of pages) {
    const uid = page.uid ?? activeUser;
    accounts.set(uid, [...(accounts.get(uid) ?? []), page]);
  }
  const remove: string[] = [];
  const trim: string[] = [];
  for (const [uid, own] of accounts) {
    own.sort((a, b) => (a.last === b.last ? 0 : a.last > b.last ? -1 : 1));
    const count = uid === activeUser ? keepChats : keepOther;
    for (const [i, { key, size }] of own.entries()) {
      if (i >= count) remove.push(key);
      else if (size > maxBytes) trim.push(key);
    }
  }
  return { remove, trim };
}

/** Cuts a page to the newest messages that fit. Null when the text is not a page. */
function trimCacheJson(page: string, limit: number = MAX_CHAT_BYTES): string | null {
  let messages: unknown;
  try {
    messages = JSON.parse(page);
  } catch {
    return null;
  }
  if (!Array.isArray(messages)) return null;
  const kept: string[] = [];
  let length = 2;
  for (const message of messages) {
    const text = JSON.stringify(message);
    length += text.length + (kept.length ? 1 : 0);
    if (length > limit) break;
    kept.push(text);
  }
  return `[${kept.join(',')}]`;
}

let last: Promise<void> = Promise.resolve();

/** Never rejects. With `wait`, it begins only after the start of the app is over. */
export function pruneMsgCaches(uid: string | null | undefined, wait = true): Promise<void> {
  if (!uid) return Promise.resolve();
  last = last.then(async () => {
    try {
      if (wait) await quietMoment();
      await prune(uid);
    } catch (error) {
      logFailure('Pruning the cached messages', error);
    }
  });
  return last;
}

async function quietMoment(): Promise<void> {
  await new Promise((resolve) => setTimeout(resolve, START_UP_MS));
  // Not every browser has `requestIdleCallback`.
  const { requestIdleCallback } = globalThis as { requestIdleCallback?: (then: () => void) => void };
  if (requestIdleCallback) await new Promise<void>((resolve) => requestIdleCallback(resolve));
}

async function prune(uid: string): Promise<void> {
  const isOver = () => activeUid() !== uid;
  if (isOver()) return;
  const keys = (await keyValue.getAllKeys()).filter(msgsKeyInfo);
  const pages: CachedPage[] = [];
  const broken: string[] = [];
  for (let from = 0; from < keys.length; from += READ_AT_ONCE) {
    for (const [key, text] of await keyValue.multiGet(keys.slice(from, from + READ_AT_ONCE))) {
      if (!text) continue;
      if (text.startsWith('[')) {
        pages.push({ key, uid: msgsKeyInfo(key)!.uid, size: text.length, last: newestAt(text) });
      } else broken.push(key);
    }
  }
  if (isOver()) return;
  const { remove, trim } = planPrune(pages, uid);
  const gone = [...remove, ...broken];
  if (gone.length) await keyValue.multiRemove(gone);

  for (const key of trim) {
    if (isOver()) return;
    const page = await keyValue.getItem(key);
    if (page === null) continue;
    const cut = trimCacheJson(page);
    // The open chat may have written a newer page meanwhile.
    if ((await keyValue.getItem(key)) !== page) continue;
    await (cut === null ? keyValue.removeItem(key) : keyValue.setItem(key, cut));
  }
}
