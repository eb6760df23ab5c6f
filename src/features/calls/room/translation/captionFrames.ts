/** Captions on their way: small messages, locked with a key that follows from the call's own. */
import { concat, fromUtf8, utf8 } from '@/foundation/text/bytes';
import { randomBytes } from '@/foundation/text/random';
import { crypt } from '@/platform/crypto';

export type CaptionFrame =
  | { t: 'on' | 'lang'; lang: string }
  | { t: 'off' | 'typing' }
  /** A sentence as the speaker's phone heard it. */
  | { t: 'cap'; text: string; lang: string; n: number }
  /** What the interpreter made of it, in the language `to`; it grows until it is final. */
  | { t: 'itr'; text: string; to: string; final: boolean; n: number };

/** Fields may be missing or of another kind: they come from outside. */
export type ReceivedFrame = { t?: unknown } & Record<string, unknown>;

const VERSION = 1;
const NONCE_BYTES = 12;
/** Part of the format: every phone has to derive the same key. */
const SALT = 'dizivozo-overlays-q7';

interface CaptionLock {
  lock(frame: CaptionFrame): Promise<Uint8Array>;
  /** Null for what was not locked with this key, or is no frame. */
  open(data: Uint8Array): Promise<ReceivedFrame | null>;
}

/** `mediaKey`: as the room has it. The text itself is the secret, not the bytes that it stands for. */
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
