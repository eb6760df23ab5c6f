import { createReadStream, existsSync } from 'node:fs';
import { readdir, readFile, rename, stat, writeFile } from 'node:fs/promises';
import { extname, join, resolve, sep } from 'node:path';
import { Readable } from 'node:stream';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import { isLinkPath } from '../src/foundation/links/linkForms.ts';

const types: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.webmanifest': 'application/manifest+json',
  '.map': 'application/json',
  '.txt': 'text/plain; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.wasm': 'application/wasm',
  '.ttf': 'font/ttf',
  '.otf': 'font/otf',
  '.woff2': 'font/woff2',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.gif': 'image/gif',
  '.ico': 'image/x-icon',
  '.mp3': 'audio/mpeg',
  '.m4a': 'audio/mp4',
  '.wav': 'audio/wav',
  '.mp4': 'video/mp4',
};
const compressible = new Set([
  '.html',
  '.js',
  '.css',
  '.json',
  '.webmanifest',
  '.txt',
  '.svg',
  '.wasm',
  '.ttf',
  '.otf',
  '.wav',
]);
const encodings = [
  {
    name: 'br',
    ending: '.br',
    pack: (data: Buffer) => promisify(brotliCompress)(data, { params: { [constants.BROTLI_PARAM_QUALITY]: 10 } }),
  },
  { name: 'gzip', ending: '.gz', pack: (data: Buffer) => promisify(gzip)(data, { level: 9 }) },
];

/** Writes compressed copies next to the files, once per build, because users pay for mobile data. */
async function pack(folder: string) {
  for (const entry of await readdir(folder, { recursive: true, withFileTypes: true })) {
    const file = join(entry.parentPath, entry.name);
    if (!entry.isFile() || !compressible.has(extname(file))) continue;
    const { mtimeMs, size } = await stat(file);
    if (size < 1400) continue;
    for (const { ending, pack: packed } of encodings) {
      const copy = file + ending;
      if (existsSync(copy) && (await stat(copy)).mtimeMs >= mtimeMs) continue;
      await writeFile(`${copy}.part`, await packed(await readFile(file)));
      await rename(`${copy}.part`, copy);
    }
  }
}

/** Whether a page of another site sent the browser here. The browser sets this header, so pages cannot fake it. */
const isFromOutside = ({ headers }: Request) => /^(cross|same)-site$/.test(headers.get('sec-fetch-site') ?? '');

/** Serves the built app: files as they are, and index.html for every other path. */
export function siteIn(folder: string): (request: Request) => Promise<Response> {
  const base = resolve(folder);
  pack(base).catch((error) => console.error(`The app's files could not be packed: ${error.message}`));

  async function found(path: string) {
    const file = resolve(base, `.${path}`);
    if (file !== base && !file.startsWith(base + sep)) return undefined;
    const info = await stat(file).catch(() => undefined);
    return info?.isFile() ? { file, info } : undefined;
  }

  return async (request) => {
    if (request.method !== 'GET' && request.method !== 'HEAD')
      return new Response('Method not allowed', { status: 405 });
    const path = decodeURIComponent(new URL(request.url).pathname);
    if (path.includes('\0')) return new Response('Not found', { status: 404 });
    const isLink = isLinkPath(path);
    // A profile link may end in a name that contains a dot.
    const isPage = isLink || extname(path) === '';
    // Most screens trust their URL parameters, because normally only the app sets them. So other sites can only link to
    // the start page and to public links.
    if (isPage && path !== '/' && isFromOutside(request) && !isLink) {
      return new Response(null, { status: 302, headers: { location: '/' } });
    }
    const entry = (await found(path)) ?? (isPage ? await found('/index.html') : undefined);
    if (!entry) return new Response('Not found', { status: 404 });
    let { file, info } = entry;

    const ending = extname(file);
    const headers = new Headers({
      'content-type': types[ending] ?? 'application/octet-stream',
      'x-content-type-options': 'nosniff',
      // The bundler puts a hash into these file names, so the browser can cache the files forever.
      'cache-control': /[.-][0-9a-f]{16,}\./.test(file) ? 'public, max-age=31536000, immutable' : 'no-cache',
      etag: `W/"${info.size.toString(36)}-${Math.floor(info.mtimeMs).toString(36)}"`,
    });
    // The page itself brings the rules for its scripts, but browsers accept this one only as a header.
    if (ending === '.html') headers.set('content-security-policy', "frame-ancestors 'none'");
    if (request.headers.get('if-none-match') === headers.get('etag'))
      return new Response(null, { status: 304, headers });
    if (compressible.has(ending)) {
      headers.set('vary', 'accept-encoding');
      const accepted = request.headers.get('accept-encoding') ?? '';
      for (const encoding of encodings) {
        const copy = accepted.includes(encoding.name) && (await found(file.slice(base.length) + encoding.ending));
        if (!copy || copy.info.mtimeMs < info.mtimeMs) continue;
        headers.set('content-encoding', encoding.name);
        ({ file, info } = copy);
        break;
      }
    }
    headers.set('content-length', String(info.size));
    return new Response(request.method === 'HEAD' ? null : (Readable.toWeb(createReadStream(file)) as ReadableStream), {
      headers,
    });
  };
}
