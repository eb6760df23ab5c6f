import { decodeBase64, encodeBase64 } from '@/platform/base64';

/** Standard alphabet, with padding. */
export const toBase64 = (bytes: Uint8Array): string => encodeBase64(bytes);

/** Accepts the standard and the URL-safe alphabet, with or without padding. Throws on anything else. */
export const fromBase64 = (text: string): Uint8Array => decodeBase64(text);

const encoder = new TextEncoder();
// By default the decoder drops a leading U+FEFF, and the bytes would not survive a round trip.
const decoder = new TextDecoder('utf-8', { ignoreBOM: true });

export const utf8 = (text: string): Uint8Array => encoder.encode(text);

/** Bytes that are not valid UTF-8 become U+FFFD. */
export const fromUtf8 = (bytes: Uint8Array): string => decoder.decode(bytes);

const hexCode = (digit: number) => digit + (digit < 10 ? 48 : 87);
const hexValue = (code: number) => (code < 58 ? code - 48 : (code | 32) - 87);

/** Lower case. */
export function toHex(bytes: Uint8Array): string {
  const codes = new Uint8Array(2 * bytes.length);
  for (let i = 0; i < bytes.length; i++) {
    codes[2 * i] = hexCode(bytes[i]! >> 4);
    codes[2 * i + 1] = hexCode(bytes[i]! & 15);
  }
  return fromUtf8(codes);
}

export function fromHex(text: string): Uint8Array {
  if (text.length % 2 !== 0 || /[^0-9a-f]/i.test(text)) throw new Error('not hexadecimal');
  const bytes = new Uint8Array(text.length / 2);
  for (let i = 0; i < bytes.length; i++) {
    bytes[i] = (hexValue(text.charCodeAt(2 * i)) << 4) | hexValue(text.charCodeAt(2 * i + 1));
  }
  return bytes;
}

export function concat(...parts: readonly Uint8Array[]): Uint8Array {
  const whole = new Uint8Array(parts.reduce((length, part) => length + part.length, 0));
  let at = 0;
  for (const part of parts) {
    whole.set(part, at);
    at += part.length;
  }
  return whole;
}
