import { TestDisk } from '../../../tests/support/testDisk';
import { createPrefStore } from './prefStore';

const long = 'x'.repeat(1801);

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

function setUp() {
  const disk = new TestDisk();
  return { disk, store: createPrefStore(disk) };
}

test('A value survives a restart, whatever its length and text', () => {
  for (const value of ['', 'fr', 'x'.repeat(1800), long, '@file']) {
    const { disk, store } = setUp();
    store.write('draft', value);
    store.flush();
    expect(createPrefStore(disk).read('draft', 'fallback')).toBe(value);
  }
});

test('A removed value leaves no trace, even if it was long or not written yet', () => {
  const { disk, store } = setUp();
  store.write('a', long);
  store.write('b', '1');
  store.flush();
  store.write('b', '2');
  for (const name of ['a', 'b']) store.remove(name);
  expect(store.read('a', 'fallback')).toBe('fallback');
  jest.runAllTimers();
  expect([disk.stored.size, disk.files.size]).toEqual([0, 0]);
});

test('A value that another browser tab has changed is read again, unless this tab has a newer one', () => {
  const { disk, store } = setUp();
  const other = createPrefStore(disk);
  for (const name of ['a', 'b']) store.write(name, 'old');
  store.flush();
  expect([other.read('a', ''), other.read('b', '')]).toEqual(['old', 'old']);
  other.write('b', 'newest');
  for (const name of ['a', 'b']) store.write(name, 'new');
  store.flush();
  other.forget(['ruzuvavi.a', 'ruzuvavi.b']);
  expect([other.read('a', ''), other.read('b', '')]).toEqual(['new', 'newest']);
});

test('Changes are written together half a second after the first one, and at once when a value is cleared', () => {
  const { disk, store } = setUp();
  store.write('a', '1');
  store.write('a', '2');
  jest.advanceTimersByTime(400);
  store.write('b', '1');
  jest.advanceTimersByTime(99);
  expect(disk.writes).toEqual([]);
  jest.advanceTimersByTime(1);
  expect(disk.writes).toEqual(['ruzuvavi.a', 'ruzuvavi.b']);

  store.write('a', '3');
  store.write('b', '');
  jest.advanceTimersByTime(0);
  expect(disk.stored.get('ruzuvavi.a')).toBe('3');

  store.write('a', '3');
  expect(jest.getTimerCount()).toBe(0);
});

test('A failed write is repeated once the disk has room, and does not block others', () => {
  const { disk, store } = setUp();
  jest.spyOn(console, 'warn').mockImplementation();
  store.write('a', 'old');
  store.flush();

  disk.refuses = (name) => name === 'ruzuvavi.a';
  store.write('a', 'new');
  store.write('b', '1');
  store.flush();
  expect([disk.stored.get('ruzuvavi.a'), disk.stored.get('ruzuvavi.b')]).toEqual(['old', '1']);

  disk.refuses = () => false;
  store.write('a', 'new');
  jest.advanceTimersByTime(500);
  expect(disk.stored.get('ruzuvavi.a')).toBe('new');
});

test('A long text leaves nothing on the disk once it is cleared', () => {
  const { disk, store } = setUp();
  store.write('draft', long);
  store.flush();
  expect(disk.files.get('draft')).toBe(long);
  store.write('draft', '');
  store.flush();
  expect(disk.files.size).toBe(0);
});

test('An unreadable store gives the fallback and is read again next time', () => {
  const { disk, store } = setUp();
  disk.stored.set('ruzuvavi.theme', 'dark');
  disk.unreadable = true;
  expect(store.read('theme', 'system')).toBe('system');
  disk.unreadable = false;
  expect(store.read('theme', 'system')).toBe('dark');
});
