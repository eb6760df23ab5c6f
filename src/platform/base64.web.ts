/** What newer browsers do by themselves, many times faster than any script. */
interface NativeEncoder {
  toBase64?(): string;
}
interface NativeDecoder {
  fromBase64?(text: string): Uint8Array;
}

// String.fromCharCode takes only so many arguments; the length must be a multiple of 3, so that the pieces join.
const PIECE = 3 * 8192;

export function encodeBase64(bytes: Uint8Array): string {
  const native = bytes as NativeEncoder;
  if (native.toBase64) return native.toBase64();
  let text = '';
  for (let at = 0; at < bytes.length; at += PIECE) {
    // Spread arguments take four times as long.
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
