import { TestDisk } from '../../../tests/support/testDisk';
import { ACCOUNT_PREFS, OWNER_PREF, stashPref, switchAccountPrefs } from './account';
import { createPrefStore } from './prefStore';

/** Starts the app anew on this disk. */
function start(disk: TestDisk) {
  const store = createPrefStore(disk);
  const read = (name: string) => store.read(name, '');
  return {
    ...store,
    lists: () => Object.fromEntries(ACCOUNT_PREFS.map((name) => [name, read(name)]).filter(([, value]) => value)),
    use(uid: string | null) {
      const changed = switchAccountPrefs(uid, { read, write: store.writeInOrder });
      store.flush();
      return changed;
    },
  };
}

const diskWith = (prefs: Record<string, string>) => {
  const disk = new TestDisk();
  for (const [name, value] of Object.entries(prefs)) disk.stored.set(`ruzuvavi.${name}`, value);
  return disk;
};

const found = { broadcasts: 'found' };
const stashed = { aiChat: 'stashed' };

test.each([
  // previous owner, next account, its stash, resulting lists, resulting owner, stash of the previous owner
  ['', 'A', null, found, 'A', undefined],
  ['', 'A', stashed, stashed, 'A', undefined],
  ['', null, null, {}, '-', undefined],
  ['A', 'A', null, found, 'A', undefined],
  ['A', 'B', stashed, stashed, 'B', found],
  ['A', 'B', null, {}, 'B', found],
  ['A', null, null, {}, '-', found],
  ['-', 'B', stashed, stashed, 'B', undefined],
  ['-', 'B', null, {}, 'B', undefined],
  ['-', null, null, found, '-', undefined],
])(
  'On a device with lists of %j, account %j with the stash %j sees %j',
  (owner, next, stash, lists, ownerThen, putAside) => {
    const disk = diskWith({
      ...found,
      ...(owner && { [OWNER_PREF]: owner }),
      ...(next && stash && { [stashPref(next)]: JSON.stringify(stash) }),
    });
    const app = start(disk);
    expect(app.use(next)).toBe(JSON.stringify(lists) !== JSON.stringify(found));
    expect(app.lists()).toEqual(lists);
    expect(app.read(OWNER_PREF, '')).toBe(ownerThen);
    expect(JSON.parse(app.read(stashPref('A'), '') || 'null') ?? undefined).toEqual(putAside);
    if (next && next !== owner) expect(app.read(stashPref(next), '')).toBe('');
  },
);

test.each(['{broken', '["a"]', '{"broadcasts":7,"aiChat":{"a":1}}'])(
  'A damaged stash %j gives empty lists',
  (stash) => {
    const app = start(diskWith({ [OWNER_PREF]: 'A', [stashPref('B')]: stash, ...found }));
    app.use('B');
    expect(app.lists()).toEqual({});
  },
);

describe('Nobody loses a list or sees those of another account', () => {
  const ofA = { broadcasts: 'A1', aiChat: 'A'.repeat(5000), lockedChats: 'A3' };
  const ofB = { broadcasts: 'B1', quickReplies: 'B'.repeat(5000), recentEmoji: 'B3' };
  const disk = () => diskWith({ ...ofA, [OWNER_PREF]: 'A', [stashPref('B')]: JSON.stringify(ofB) });

  beforeEach(() => {
    jest.useFakeTimers();
    jest.spyOn(console, 'warn').mockImplementation();
  });
  afterEach(() => jest.useRealTimers());

  test('when the app is killed at any moment of the switch', () => {
    for (const order of [
      ['A', 'B', 'A'],
      ['B', 'A', 'B'],
    ]) {
      for (let written = 0, killed = true; killed; written++) {
        const phone = disk();
        phone.refuses = () => phone.writes.length >= written;
        start(phone).use('B');
        killed = phone.writes.length === written;
        phone.refuses = () => false;
        const app = start(phone);
        for (const uid of order) {
          app.use(uid);
          expect({ written, uid, lists: app.lists() }).toEqual({ written, uid, lists: uid === 'A' ? ofA : ofB });
        }
      }
    }
  });

  test('when the disk has no room for long texts while the next account is already in use', () => {
    const phone = disk();
    phone.refuses = (name) => name === stashPref('A');
    const app = start(phone);
    app.use('B');
    app.write('broadcasts', 'B2');
    app.flush();
    expect(app.lists()).toEqual({ ...ofB, broadcasts: 'B2' });
    expect(start(phone).lists()).toEqual(ofA);

    phone.refuses = () => false;
    app.flush();
    const restarted = start(phone);
    expect(restarted.lists()).toEqual({ ...ofB, broadcasts: 'B2' });
    restarted.use('A');
    expect(restarted.lists()).toEqual(ofA);
  });
});

test('The lists are swapped before any listener runs, and the first call always swaps them', () => {
  jest.isolateModules(() => {
    const account: typeof import('./account') = require('./account');
    const { readPref, writePref }: typeof import('./prefs') = require('./prefs');
    jest.spyOn(console, 'warn').mockImplementation();
    const heard: unknown[] = [];
    account.onActiveUid(() => {
      throw new Error('a listener that fails');
    });
    const stop = account.onActiveUid((uid) => heard.push([uid, readPref('broadcasts', '')]));

    writePref('broadcasts', 'left over');
    account.setActiveUid(null);
    account.setActiveUid('A');
    writePref('broadcasts', 'mine');
    account.setActiveUid('A');
    account.setActiveUid('B');
    account.setActiveUid('A');
    stop();
    account.setActiveUid(null);
    expect(heard).toEqual([
      [null, ''],
      ['A', ''],
      ['B', ''],
      ['A', 'mine'],
    ]);
  });
});
