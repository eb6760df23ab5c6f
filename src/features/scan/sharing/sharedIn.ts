/** Content that another app has shared with this one, until it is sent. Kept in memory only. */
import { createStore } from '@/foundation/stores/store';
import type { SharedPiece } from '@/platform/types';

export interface SharedFile {
  /** The URI under which the other app provides the file. */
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

/**
 * Accepts only content URIs of other apps. Any other URI could name a private file of this app, which the user would then
 * send as a shared photo.
 */
const LENT = /^content:\/\/(?:\d+@)?(?!app\.ruzuvavi[./])[\w.-]+\//;

/** Null when there is nothing to send. */
export function readShare(pieces: readonly SharedPiece[]): SharedIn | null {
  const text =
    pieces.find(({ value, mime }) => mime === 'text/plain' && !value.startsWith('content:'))?.value.trim() ?? '';
  const files = pieces
    .filter(({ value }) => LENT.test(value))
    .map(({ value, mime }) => ({ uri: value, name: nameOf(value, mime), mime: mime || 'application/octet-stream' }));
  return text || files.length ? { text, files } : null;
}

/** The last part of the URI, which is often the file name. It gets an extension by which other phones recognise the type. */
function nameOf(uri: string, mime: string): string {
  const path = uri.replace(/[?#].*$/, '');
  let name = path;
  try {
    name = decodeURIComponent(path);
  } catch {
    // The URI is used as it is.
  }
  name = name.replace(/^.*[/:]/, '') || 'file';
  const ending = /^\w+\/(\w{2,5})$/.exec(mime)?.[1];
  return ending && !/\.\w{1,8}$/.test(name) ? `${name}.${ending}` : name;
}
