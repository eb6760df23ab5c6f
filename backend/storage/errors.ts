import { DISK_FULL, isDiskFull } from '../db/freeSpace.ts';
import type { DatabaseError } from '../db/types.ts';
import { json } from '../http.ts';
import { TokenError } from '../keys.ts';

/** A refused request. As on the hosted service, a status below 500 stands only in the body, and the response has 400. */
export class StorageError extends Error {
  constructor(
    readonly status: number,
    readonly code: string,
    readonly error: string,
    message: string,
  ) {
    super(message);
  }
}

export const noObject = () => new StorageError(404, 'NoSuchKey', 'not_found', 'Object not found');
export const noBucket = () => new StorageError(404, 'NoSuchBucket', 'Bucket not found', 'Bucket not found');
export const badRequest = (message: string) => new StorageError(400, 'InvalidRequest', 'invalid_request', message);

function refusalOf(error: unknown): StorageError | undefined {
  if (error instanceof StorageError) return error;
  if (error instanceof TokenError) return new StorageError(403, 'InvalidJWT', 'Unauthorized', error.message);
  const { code, message } = error as DatabaseError;
  if (code === 'ENOENT') return noObject();
  if (code === '23505') return new StorageError(409, 'KeyAlreadyExists', 'Duplicate', 'The resource already exists');
  if (code === '42501') return new StorageError(403, 'AccessDenied', 'Unauthorized', message);
  if (isDiskFull(error)) return new StorageError(503, 'DiskFull', 'disk_full', DISK_FULL);
  // The text contains characters that Postgres cannot store.
  if (code === '08P01' || code === '22021') return badRequest('Malformed text');
  return undefined;
}

export function errorAnswer(error: unknown): Response {
  const refusal = refusalOf(error);
  const gone = (error as DatabaseError).code === 'ECONNRESET';
  if ((!refusal || refusal.status >= 500) && !gone)
    console.error(`A storage request failed: ${(error as Error).message}`);
  const {
    status,
    code,
    error: name,
    message,
  } = refusal ?? new StorageError(500, 'InternalError', 'internal', 'Internal server error');
  return json(status >= 500 ? status : 400, { statusCode: String(status), code, error: name, message });
}
