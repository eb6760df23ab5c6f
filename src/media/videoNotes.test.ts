import { files } from '@/platform/files';
import { withoutMetadata } from './prepare';

const box = (kind: string, ...content: (string | Buffer)[]): Buffer => {
  const inside = Buffer.concat(content.map((part) => Buffer.from(part)));
  const head = Buffer.alloc(8);
  head.writeUInt32BE(8 + inside.length);
  head.write(kind, 4, 'latin1');
  return Buffer.concat([head, inside]);
};

/** The last box of a file may leave its length open. */
const open = (last: Buffer) => {
  last.writeUInt32BE(0);
  return last;
};

const PLACE = '+04.0511+009.7679/';

test('a video that is sent without compression keeps its content and loses its location', async () => {
  const track = (place: string) => box('trak', box('tkhd', 'turned'), box('udta', place), box('mdia', 'samples'));
  const film = (place: string) =>
    Buffer.concat([
      box('ftyp', 'isom'),
      box('moov', box('mvhd', 'length'), track(place), box('udta', box('\xa9xyz', place)), box('meta', place)),
      box('uuid', place),
      open(box('mdat', 'the pictures')),
    ]);
  const uri = files.join(files.cacheFolder, 'film.mp4');
  await files.writeBytes(uri, film(PLACE));
  const sent = await withoutMetadata(uri);
  const [before, after] = [film(PLACE), Buffer.from(await files.readBytes(sent))];
  expect(after.includes(PLACE)).toBe(false);
  expect(after).toHaveLength(before.length);
  for (const kept of ['turned', 'samples', 'the pictures']) expect(after.indexOf(kept)).toBe(before.indexOf(kept));
  // The original file is unchanged, and a video without metadata isn't copied.
  expect(Buffer.from(await files.readBytes(uri)).equals(before)).toBe(true);
  expect(await withoutMetadata(sent)).toBe(sent);
  await files.writeBytes(uri, Buffer.from('no film at all, but long enough'));
  expect(await withoutMetadata(uri)).toBe(uri);
});
