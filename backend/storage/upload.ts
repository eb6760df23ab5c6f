import type { Database, Row } from '../db/types.ts';
import { parseJson } from '../http.ts';
import { badRequest } from './errors.ts';
import type { Files } from './files.ts';
import { readForm } from './multipart.ts';
import { checkContent, findBucket, type Place, saveObject } from './objects.ts';

/**
 * A request body that can be abandoned halfway. `skip` reads and discards the rest, because a client that is still
 * sending would never get the response.
 */
export function bodyOf(request: Request) {
  let chunks: AsyncIterator<Uint8Array> | undefined;
  const next = async (): Promise<IteratorResult<Uint8Array>> => {
    chunks ??= (request.body as ReadableStream<Uint8Array> | null)?.values();
    return chunks?.next() ?? { done: true, value: undefined };
  };
  return {
    [Symbol.asyncIterator]: () => ({ next }),
    async skip() {
      try {
        while (!(await next()).done);
      } catch {
        // The client has disconnected.
      }
    },
  };
}

function userMetadata(text: string | null | undefined): Row | null {
  if (!text) return null;
  try {
    const value = parseJson(text);
    if (typeof value === 'object' && !Array.isArray(value)) return value as Row;
  } catch {
    // The error is thrown below.
  }
  throw badRequest('The metadata must be a JSON object');
}

/** The file in a request: the whole body, or a part of a form. */
async function contentOf(request: Request, source: AsyncIterable<Uint8Array>) {
  const type = request.headers.get('content-type') ?? 'application/octet-stream';
  if (!/^multipart\/form-data/i.test(type)) {
    const metadata = Buffer.from(request.headers.get('x-metadata') ?? '', 'base64').toString();
    return { body: source, type, cache: request.headers.get('cache-control'), metadata: userMetadata(metadata) };
  }
  const form = await readForm(source, type);
  if (!form) throw badRequest('The form has no file');
  const age = form.fields.get('cacheControl');
  return {
    body: form.body,
    // The type is sent back as an HTTP header later, which allows no other characters.
    type: /^[\x20-\x7e]+$/.test(form.contentType ?? '') ? String(form.contentType) : 'application/octet-stream',
    cache: age === undefined ? null : `max-age=${age}`,
    metadata: userMetadata(form.fields.get('metadata')),
  };
}

/** Stores the file of a request. The caller must have checked that its sender may write there. */
export async function upload(
  { db, files, body: source }: { db: Database; files: Files; body: AsyncIterable<Uint8Array> },
  request: Request,
  place: Place,
  { replace, owner }: { replace: boolean; owner?: string },
) {
  const bucket = await findBucket(db, place.bucket);
  const announced = Number(request.headers.get('content-length') ?? 0);
  const { body, type, cache, metadata } = await contentOf(request, source);
  // A form is slightly longer than its file.
  checkContent(bucket, Math.max(0, announced - 10_000), type);
  const { version, size } = await files.write(body, (soFar) => checkContent(bucket, soFar));
  const cacheControl = cache && /^[\w=, -]+$/.test(cache) ? cache : 'no-cache';
  const now = new Date().toISOString();
  const details = {
    eTag: `"${version}"`,
    size,
    mimetype: type,
    cacheControl,
    lastModified: now,
    contentLength: size,
    httpStatusCode: 200,
  };
  try {
    const saved = await saveObject(db, place, replace, { owner, version, metadata: details, userMetadata: metadata });
    if (saved?.old) await files.remove([saved.old]);
    return { Id: saved?.id, Key: `${place.bucket}/${place.name}` };
  } catch (error) {
    await files.remove([version]);
    throw error;
  }
}
