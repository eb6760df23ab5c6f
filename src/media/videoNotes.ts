/**
 * Removes the metadata that cameras store in videos: the location, the time, the device. MP4 and MOV files consist of
 * nested boxes, which start with their length and type. Players skip boxes of the type "free".
 */
import { files } from '@/platform/files';

interface Box {
  kind: string;
  size: number;
  /** The length of the header. The content starts after it. */
  head: number;
}

interface Change {
  offset: number;
  bytes: Uint8Array;
}

const NOTES: ReadonlySet<string> = new Set(['udta', 'meta', 'uuid']);
const HOLDERS: ReadonlySet<string> = new Set(['moov', 'trak']);
const LONGEST_HEAD = 16;

/** Undefined if the bytes are no box that fits into the available space. */
function boxAt(bytes: Uint8Array, at: number, room: number): Box | undefined {
  if (room < 8 || bytes.length < at + 8) return undefined;
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const kind = String.fromCharCode(...bytes.subarray(at + 4, at + 8));
  let [size, head] = [view.getUint32(at), 8];
  // 0: the box extends to the end of the file. 1: a longer length follows after the type.
  if (size === 0) size = room;
  else if (size === 1 && bytes.length >= at + LONGEST_HEAD) {
    [size, head] = [Number(view.getBigUint64(at + 8)), LONGEST_HEAD];
  }
  return size >= head && size <= room ? { kind, size, head } : undefined;
}

/** Clears the metadata from this offset on. Returns whether there was any. */
function clearMetadata(bytes: Uint8Array, from: number, to: number): boolean {
  let hadNotes = false;
  for (let at = from; at < to; ) {
    const box = boxAt(bytes, at, to - at);
    if (!box) break;
    const [start, end] = [at + box.head, at + box.size];
    if (NOTES.has(box.kind)) {
      bytes.set([0x66, 0x72, 0x65, 0x65], at + 4);
      bytes.fill(0, start, end);
      hadNotes = true;
    } else if (HOLDERS.has(box.kind) && clearMetadata(bytes, start, end)) hadNotes = true;
    at = end;
  }
  return hadNotes;
}

/** Returns the changes that remove all metadata from the file. Empty for other types of files. */
export async function planMetadataRemoval(uri: string): Promise<Change[]> {
  const changes: Change[] = [];
  const size = (await files.info(uri))?.size ?? 0;
  for (let offset = 0; offset < size; ) {
    const box = boxAt(await files.readBytes(uri, offset, LONGEST_HEAD), 0, size - offset);
    if (!box) break;
    if (NOTES.has(box.kind) || HOLDERS.has(box.kind)) {
      const bytes = await files.readBytes(uri, offset, box.size);
      if (clearMetadata(bytes, 0, bytes.length)) changes.push({ offset, bytes });
    }
    offset += box.size;
  }
  return changes;
}
