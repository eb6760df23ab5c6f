/** Builds file addresses in the same way on every platform. */

/** A name may come from another user, so it must never lead out of its folder. */
const safeName = (name: string) => (/^\.*$/.test(name) ? '_'.repeat(name.length || 1) : name.replace(/[/\\\0]/g, '_'));

export const join = (folder: string, ...names: string[]): string =>
  [folder, ...names.map((name) => encodeURIComponent(safeName(name)))].join('/');

export function nameOf(uri: string): string {
  const last = uri.slice(uri.lastIndexOf('/') + 1);
  try {
    return decodeURIComponent(last);
  } catch {
    return last;
  }
}
