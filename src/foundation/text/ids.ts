import { toHex } from './bytes';
import { randomBytes } from './random';

/**
 * A new version-4 UUID for a message, a file or any other record made on the device. It must be unguessable: an
 * attacker who stores a row under the id of a user's next message would make that message count as sent already.
 */
export function newId(): string {
  const bytes = randomBytes(16);
  bytes[6] = (bytes[6]! & 0x0f) | 0x40;
  bytes[8] = (bytes[8]! & 0x3f) | 0x80;
  return toHex(bytes).replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}
