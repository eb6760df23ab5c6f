type Read = (offset: number, length: number) => Promise<Uint8Array>;
type Size = { width: number; height: number };

const HEAD = 32;
/** The segments of a JPEG before its size: metadata, colour profiles and tables. Photos have fewer than 20. */
const MOST_SEGMENTS = 200;

const textAt = (bytes: Uint8Array, at: number, length: number) =>
  String.fromCharCode(...bytes.subarray(at, at + length));

/** Finds the size of a JPEG, PNG, GIF or WebP file without decoding it. Null for other formats. */
export async function sizeInHead(read: Read): Promise<Size | null> {
  const head = await read(0, HEAD);
  if (head.length < HEAD) return null;
  const view = new DataView(head.buffer, head.byteOffset, head.length);
  if (view.getUint16(0) === 0xffd8) return sizeOfJpeg(read);
  if (textAt(head, 1, 3) === 'PNG') return { width: view.getUint32(16), height: view.getUint32(20) };
  if (textAt(head, 0, 3) === 'GIF') return { width: view.getUint16(6, true), height: view.getUint16(8, true) };
  if (textAt(head, 8, 4) !== 'WEBP') return null;
  switch (textAt(head, 12, 4)) {
    case 'VP8 ':
      return { width: view.getUint16(26, true) & 0x3fff, height: view.getUint16(28, true) & 0x3fff };
    case 'VP8L': {
      const bits = view.getUint32(21, true);
      return { width: (bits & 0x3fff) + 1, height: ((bits >>> 14) & 0x3fff) + 1 };
    }
    case 'VP8X':
      return { width: (view.getUint32(24, true) & 0xffffff) + 1, height: (view.getUint32(26, true) >>> 8) + 1 };
    default:
      return null;
  }
}

/** The segments form a chain, each with its length. The size stands in the one that describes the frame. */
async function sizeOfJpeg(read: Read): Promise<Size | null> {
  let at = 2;
  for (let count = 0; count < MOST_SEGMENTS; count++) {
    const segment = await read(at, 9);
    if (segment.length < 9 || segment[0] !== 0xff) return null;
    const view = new DataView(segment.buffer, segment.byteOffset, segment.length);
    const marker = segment[1]!;
    // A marker may be padded with more of these.
    if (marker === 0xff) {
      at += 1;
      continue;
    }
    // C4, C8 and CC are tables.
    const isFrame = marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker);
    if (isFrame) return { width: view.getUint16(7), height: view.getUint16(5) };
    at += 2 + view.getUint16(2);
  }
  return null;
}
