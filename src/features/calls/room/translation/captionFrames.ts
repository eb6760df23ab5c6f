/** The format of caption messages, which are encrypted with a key derived from the call's own. */
import { concat, fromUtf8, utf8 } from '@/foundation/text/bytes';
import { randomBytes } from '@/foundation/text/random';
import { crypt } from '@/platform/crypto';

export type CaptionFrame =
  | { t: 'on' | 'lang'; lang: string }
  | { t: 'off' | 'typing' }
  /** A sentence that the speaker's phone recognised. */
  | { t: 'cap'; text: string; lang: string; n: number }
  /** The interpreter's translation into the language `to`. Longer versions follow until `final` is true. */
  | { t: 'itr'; text: string; to: string; final: boolean; n: number };

/** Fields may be missing or have another type, because frames come from other people's devices. */
export type ReceivedFrame = { t?: unknown } & Record<string, unknown>;

const VERSION = 1;
const NONCE_BYTES = 12;
/** Part of the format: every device has to derive the same key. */
const SALT = 'dizivozo-overlays-q7';

interface CaptionLock {
  lock(frame: CaptionFrame): Promise<Uint8Array>;
  /** Returns null for data that wasn't encrypted with this key, or isn't a frame. */
  open(data: Uint8Array): Promise<ReceivedFrame | null>;
}

/** `mediaKey`: the key as a string, as the room has it. The text itself is the secret, not the bytes that it encodes. */
export function captionLock(mediaKey: string | null): CaptionLock {
  const key = mediaKey
    ? crypt.hkdf(utf8(mediaKey), utf8(SALT), utf8('captions'), 32).then((bytes) => crypt.prepareKey(bytes))
    : null;
  return {
    async lock(frame) {
      const plain = utf8(JSON.stringify(frame));
      if (!key) return plain;
      const nonce = randomBytes(NONCE_BYTES);
      return concat(Uint8Array.of(VERSION), nonce, await crypt.seal(await key, nonce, plain));
    },
    async open(data) {
      try {
        if (key && data[0] !== VERSION) return null;
        const nonce = data.slice(1, 1 + NONCE_BYTES);
        const plain = key ? await crypt.open(await key, nonce, data.slice(1 + NONCE_BYTES)) : data;
        const frame: unknown = JSON.parse(fromUtf8(plain));
        return typeof frame === 'object' ? (frame as ReceivedFrame | null) : null;
      } catch {
        return null;
      }
    },
  };
}
