/** Tells a picture by its first bytes: names and types of files can't be trusted. */
interface Sniffed {
  type: 'webp' | 'gif' | 'png' | 'jpeg' | 'other';
  animated: boolean;
}

const says = (bytes: Uint8Array, at: number, text: string) =>
  bytes.length >= at + text.length && [...text].every((sign, index) => bytes[at + index] === sign.charCodeAt(0));

/** Behind the signature and the description of the screen. */
const GIF_HEADER = 13;

/** Each picture of an animation has a control block in front of it. */
function hasSeveralFrames(gif: Uint8Array): boolean {
  let frames = 0;
  for (let at = GIF_HEADER; at < gif.length - 2 && frames < 2; at++) {
    if (gif[at] === 0x21 && gif[at + 1] === 0xf9 && gif[at + 2] === 0x04) frames += 1;
  }
  return frames === 2;
}

export function sniff(bytes: Uint8Array): Sniffed {
  if (says(bytes, 0, 'RIFF') && says(bytes, 8, 'WEBP')) {
    // Only the extended header has flags; the second bit stands for an animation.
    return { type: 'webp', animated: bytes.length > 20 && says(bytes, 12, 'VP8X') && (bytes[20]! & 2) !== 0 };
  }
  if (says(bytes, 0, 'GIF87a') || says(bytes, 0, 'GIF89a')) return { type: 'gif', animated: hasSeveralFrames(bytes) };
  if (bytes.length >= 8 && says(bytes, 0, '\x89PNG')) return { type: 'png', animated: false };
  if (says(bytes, 0, '\xff\xd8\xff')) return { type: 'jpeg', animated: false };
  return { type: 'other', animated: false };
}
