/** What another app has shared with this one, until it was sent on. Kept in memory only. */
import { createStore } from '@/foundation/stores/store';
import type { SharedPiece } from '@/platform/types';

export interface SharedFile {
  /** Where the other app lends it. */
  uri: string;
  name: string;
  mime: string;
}

export interface SharedIn {
  /** May be empty. */
  text: string;
  files: SharedFile[];
}

export const sharedIn = createStore<SharedIn | null>(null);

/** Any other way to name a file could name one of this app's own: a stranger would have private files sent on as "a photo". */
const LENT = /^content:\/\/(?:\d+@)?(?!app\.ruzuvavi[./])[\w.-]+\//;

/** Null when there is nothing in it that can be sent. */
export function readShare(pieces: readonly SharedPiece[]): SharedIn | null {
  const text =
    pieces.find(({ value, mime }) => mime === 'text/plain' && !value.startsWith('content:'))?.value.trim() ?? '';
  const files = pieces
    .filter(({ value }) => LENT.test(value))
    .map(({ value, mime }) => ({ uri: value, name: nameOf(value, mime), mime: mime || 'application/octet-stream' }));
  return text || files.length ? { text, files } : null;
}

/** The last part of the address, which often is the name, with an ending by which other phones know what to do with it. */
function nameOf(uri: string, mime: string): string {
  const path = uri.replace(/[?#].*$/, '');
  let name = path;
  try {
    name = decodeURIComponent(path);
  } catch {
    // Written as it is.
  }
  name = name.replace(/^.*[/:]/, '') || 'file';
  const ending = /^\w+\/(\w{2,5})$/.exec(mime)?.[1];
  return ending && !/\.\w{1,8}$/.test(name) ? `${name}.${ending}` : name;
}
