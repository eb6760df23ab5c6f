/** Detects the format of a picture from its first bytes, because file names and types can't be trusted. */
interface Sniffed {
  type: 'webp' | 'gif' | 'png' | 'jpeg' | 'other';
  animated: boolean;
}

const hasText = (bytes: Uint8Array, at: number, text: string) =>
  bytes.length >= at + text.length && [...text].every((sign, index) => bytes[at + index] === sign.charCodeAt(0));

/** Size of the signature and the screen descriptor, which come first. */
const GIF_HEADER = 13;

/** Each frame of an animation begins with a control block. */
function hasSeveralFrames(gif: Uint8Array): boolean {
  let frames = 0;
  for (let at = GIF_HEADER; at < gif.length - 2 && frames < 2; at++) {
    if (gif[at] === 0x21 && gif[at + 1] === 0xf9 && gif[at + 2] === 0x04) frames += 1;
  }
  return frames === 2;
}

export function sniff(bytes: Uint8Array): Sniffed {
  if (hasText(bytes, 0, 'RIFF') && hasText(bytes, 8, 'WEBP')) {
    // Only the extended header has flags. The second bit marks an animation.
    return { type: 'webp', animated: bytes.length > 20 && hasText(bytes, 12, 'VP8X') && (bytes[20]! & 2) !== 0 };
  }
  if (hasText(bytes, 0, 'GIF87a') || hasText(bytes, 0, 'GIF89a'))
    return { type: 'gif', animated: hasSeveralFrames(bytes) };
  if (bytes.length >= 8 && hasText(bytes, 0, '\x89PNG')) return { type: 'png', animated: false };
  if (hasText(bytes, 0, '\xff\xd8\xff')) return { type: 'jpeg', animated: false };
  return { type: 'other', animated: false };
}
