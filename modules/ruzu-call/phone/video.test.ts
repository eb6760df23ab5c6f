import { files } from '@/platform/files';
import { videoWork } from './video';

const PLACE = '+04.0511+009.7679/';
const CACHE = files.cacheFolder;
const [SOURCE, TARGET] = [files.join(CACHE, 'a film.mp4'), files.join(CACHE, 'out.mp4')];

const box = (kind: string, content: string) => {
  const head = Buffer.alloc(8);
  head.writeUInt32BE(8 + content.length);
  head.write(kind, 4, 'latin1');
  return Buffer.concat([head, Buffer.from(content, 'latin1')]);
};

/** Records what the package is asked to do, and controls its result. */
const mockPackage = {
  asked: [] as unknown[],
  codec: 'avc1',
  work: Promise.resolve(),
  duration: 8000,
};
const mockMade = (name: string) =>
  decodeURIComponent(files.join(CACHE, `trimmedVideo_${name}`).slice('file://'.length));
const mockWrite = async (name: string) => {
  const film = [box('ftyp', `isom${mockPackage.codec}`), box('mdat', name), box('moov', String(box('udta', PLACE)))];
  await files.writeBytes(`file://${mockMade(name)}`, Buffer.concat(film));
  return { outputPath: mockMade(name) };
};
const mockLeft = async () =>
  (await files.list(CACHE)).filter(({ name }) => name.startsWith('trimmedVideo_')).map(({ uri }) => uri);
const mockClean = async () => Promise.all((await mockLeft()).map(files.remove));
jest.mock('react-native-video-trim', () => ({
  isValidFile: async () => ({ duration: mockPackage.duration }),
  listFiles: () => mockLeft(),
  cleanFiles: () => mockClean(),
  async trim(path: string, options: object) {
    mockPackage.asked.push([path.split('/').pop(), options]);
    return mockWrite('cut.mov');
  },
  async compress(path: string, options: object) {
    mockPackage.asked.push([path.split('/').pop(), options]);
    const made = await mockWrite('small.mp4');
    await mockPackage.work;
    return made;
  },
}));
jest.mock('@/platform/videoTools', () => ({
  videoTools: { frame: async () => ({ uri: 'file:///still.jpg', width: 1080, height: 1920 }) },
}));

/** The source video has 4 Mbit per second. */
beforeEach(async () => {
  await files.writeBytes(SOURCE, new Uint8Array(4_000_000));
  await files.remove(TARGET);
  Object.assign(mockPackage, { asked: [], codec: 'avc1', work: Promise.resolve(), duration: 8000 });
});

const compress = (quality: number, signal?: AbortSignal) =>
  videoWork.compressVideo(SOURCE, TARGET, 0, 0, quality, { signal });

test('A compressed video is written to its destination, a cut one is encoded again, and both lose their location', async () => {
  expect(await compress(0)).toBe(TARGET);
  const made = Buffer.from(await files.readBytes(TARGET));
  expect([made.includes('small.mp4'), made.includes(PLACE), await mockLeft()]).toEqual([true, false, []]);
  await videoWork.trimVideo(SOURCE, TARGET, 0, 0, 2, 1500, 4000);
  expect(mockPackage.asked).toEqual([
    ['a film.mp4', { width: 480, height: 854, bitrate: 650_000 }],
    ['a film.mp4', { startTime: 1500, endTime: 4000, outputExt: 'mov' }],
    ['trimmedVideo_cut.mov', { bitrate: 3_872_000 }],
  ]);
});

test.each([
  ['small already', { duration: 60_000 }, 2],
  ['not a video', { duration: -1 }, 0],
  ['not playable in any browser', { codec: 'mp4v' }, 0],
])('Anything that is %s is refused and leaves nothing behind', async (_, more, quality) => {
  Object.assign(mockPackage, more);
  await expect(compress(quality)).rejects.toThrow();
  expect([await files.info(TARGET), await mockLeft()]).toEqual([null, []]);
});

test('A cancelled video ends at once, but the next one waits for the package', async () => {
  let finish = () => {};
  mockPackage.work = new Promise((resolve) => {
    finish = resolve;
  });
  const end = new AbortController();
  const [first, second] = [compress(0, end.signal), compress(1)];
  while (!mockPackage.asked.length) await new Promise((resolve) => setTimeout(resolve));
  end.abort();
  await expect(first).rejects.toBeDefined();
  expect([mockPackage.asked.length, await files.info(TARGET)]).toEqual([1, null]);
  finish();
  expect([await second, mockPackage.asked.length]).toEqual([TARGET, 2]);
});
