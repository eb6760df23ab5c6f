import { createECDH, createHash } from 'node:crypto';

/** A public encryption key and its id. */
export function newKey(bytes = createECDH('prime256v1').generateKeys()) {
  return { kid: createHash('sha256').update(bytes).digest('hex').slice(0, 16), pub: bytes.toString('base64') };
}
