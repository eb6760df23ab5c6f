import { files } from '@/platform/files';
import { DiskLru, leftoverOf, planEvictions, shouldRemoveLeftover } from './diskLru';

test('The least recently used files are deleted until there is enough space, but none that is downloading', () => {
  const index = Object.fromEntries([5, 3, 1, 4, 2].map((t) => [`file ${t}`, { t, s: 25 }]));
  expect(planEvictions(index, 125)).toEqual([]);
  expect(planEvictions(index, 100)).toEqual(['file 1', 'file 2']);
  expect(planEvictions(index, 100, (name) => name === 'file 1')).toEqual(['file 2', 'file 3']);
  expect(planEvictions(index, 10, () => true)).toEqual([]);
});

test.each([
  ['photo.jpg', null, false],
  ['video.mp4.part', { base: 'video.mp4', resumable: false }, true],
  ['video.mp4.locked', { base: 'video.mp4', resumable: false }, true],
  ['video.mp4.part12', { base: 'video.mp4', resumable: true }, false],
  ['.part', null, false],
])('Of an interrupted download, only complete parts are kept for a day: %s', (name, leftover, goesAtOnce) => {
  expect(leftoverOf(name)).toEqual(leftover);
  const removed = (inUse: boolean, age: number) => shouldRemoveLeftover(name, inUse, age, 1000);
  expect([removed(false, 1000), removed(false, 1001), removed(true, 1001)]).toEqual([goesAtOnce, !!leftover, false]);
});

test('A cache keeps its size limit after a restart, even if its index was lost', async () => {
  const put = async (cache: DiskLru, name: string) => {
    await files.writeBytes(cache.uriOf(name), new Uint8Array(40));
    await cache.add(name, 40);
  };
  const names = async () => (await files.list(files.join(files.cacheFolder, 'tried'))).map(({ name }) => name).sort();
  const before = new DiskLru('tried', 'first index', 100);
  for (const name of ['a', 'b']) await put(before, name);
  await files.writeText(before.uriOf('b.part'), 'half');
  const after = new DiskLru('tried', 'lost index', 100);
  await after.scan();
  expect(await names()).toEqual(['a', 'b']);
  await new Promise((resolve) => setTimeout(resolve, 5));
  expect(await after.find('a')).toBe(after.uriOf('a'));
  await put(after, 'c');
  expect(await names()).toEqual(['a', 'c']);
});
