import type { Files } from './files.ts';
import type { ObjectRow } from './objects.ts';

/** The first and last requested byte. Null for a range outside of the file, undefined for the whole file. */
function rangeOf(header: string | null, size: number) {
  const [, from, to] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? [];
  if (from === undefined || to === undefined || from + to === '') return undefined;
  const start = from === '' ? Math.max(0, size - Number(to)) : Number(from);
  const end = from === '' || to === '' ? size - 1 : Math.min(Number(to), size - 1);
  return start <= end ? { start, end } : null;
}

/**
 * Sends an object, or the requested part of it. `cache` allows shared caches to keep it, which is fine for links that
 * grant access by themselves.
 */
export async function download(files: Files, object: ObjectRow, request: Request, cache: boolean): Promise<Response> {
  const { size, mimetype, cacheControl } = object.metadata;
  const etag = `"${object.version}"`;
  const changed = new Date(object.updated_at);
  const headers = new Headers({
    'accept-ranges': 'bytes',
    'cache-control': cache ? cacheControl : 'private, no-cache',
    etag,
    'last-modified': changed.toUTCString(),
    'x-content-type-options': 'nosniff',
  });
  // An uploaded page must not act on behalf of whoever opens it. Browsers treat many types as pages, so all but known
  // media types are sandboxed.
  if (!/^(image\/(?!svg)[\w.+-]+|(audio|video)\/[\w.+-]+|application\/pdf)$/i.test(mimetype))
    headers.set('content-security-policy', "sandbox; default-src 'none'; style-src 'unsafe-inline'");
  const name = new URL(request.url).searchParams.get('download');
  if (name !== null) {
    const shown = encodeURIComponent(name || (object.name.split('/').at(-1) ?? '')).replace(/['()*]/g, escape);
    headers.set('content-disposition', `attachment; filename*=UTF-8''${shown}`);
  }

  const known = request.headers.get('if-none-match');
  const since = Date.parse(request.headers.get('if-modified-since') ?? '');
  if (known ? known.includes(etag) || known === '*' : Math.floor(changed.getTime() / 1000) * 1000 <= since) {
    return new Response(null, { status: 304, headers });
  }
  headers.set('content-type', mimetype);

  const condition = request.headers.get('if-range');
  const current = condition === null || condition === etag || condition === headers.get('last-modified');
  const range = current ? rangeOf(request.headers.get('range'), size) : undefined;
  if (range === null) {
    headers.set('content-range', `bytes */${size}`);
    return new Response(null, { status: 416, headers });
  }
  const { start, end } = range ?? { start: 0, end: size - 1 };
  headers.set('content-length', String(end - start + 1));
  if (range) headers.set('content-range', `bytes ${start}-${end}/${size}`);
  const body = request.method === 'HEAD' || size === 0 ? null : await files.read(object.version, start, end);
  return new Response(body, { status: range ? 206 : 200, headers });
}
