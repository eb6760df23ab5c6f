/** Newer browsers have native base64 functions, many times faster than any script. */
interface NativeEncoder {
  toBase64?(): string;
}
interface NativeFiller {
  setFromBase64?(text: string): { written: number };
}
interface NativeDecoder {
  fromBase64?(text: string): Uint8Array;
}

// String.fromCharCode limits the number of arguments. A multiple of 3 lets the encoded pieces join without padding.
const PIECE = 3 * 8192;

export function encodeBase64(bytes: Uint8Array): string {
  const native = bytes as NativeEncoder;
  if (native.toBase64) return native.toBase64();
  let text = '';
  for (let at = 0; at < bytes.length; at += PIECE) {
    // Spread arguments take four times as long as `apply`.
    text += btoa(String.fromCharCode.apply(null, bytes.subarray(at, at + PIECE) as never));
  }
  return text;
}

export function decodeBase64(text: string): Uint8Array {
  const standard = /[-_]/.test(text) ? text.replace(/-/g, '+').replace(/_/g, '/') : text;
  const native = Uint8Array as NativeDecoder;
  if (native.fromBase64) return native.fromBase64(standard);
  const binary = atob(standard);
  const bytes = new Uint8Array(binary.length);
  for (let i = 0; i < binary.length; i++) bytes[i] = binary.charCodeAt(i);
  return bytes;
}

const SHARED = 16_384;
let shared = new Uint8Array(0);

/**
 * Decodes the standard alphabet only. Short results share one buffer, because allocating costs more than decoding.
 * Not for bytes that are kept: they would hold the whole buffer in memory.
 */
export function decodeBase64Shared(text: string): Uint8Array {
  if (text.length > SHARED || !(shared as NativeFiller).setFromBase64) return decodeBase64(text);
  if (shared.length < text.length) shared = new Uint8Array(SHARED);
  const { written } = (shared as NativeFiller).setFromBase64!(text);
  const bytes = shared.subarray(0, written);
  shared = shared.subarray(written);
  return bytes;
}
