import { renderHook } from '@testing-library/react';
import { act } from 'react';
import { RuzuCall } from '@/foundation/phone/companion';
import { setActiveUid } from '@/foundation/stores/account';
import { onPrefsRestored, writePref } from '@/foundation/stores/prefs';
import { phoneLock } from '@/platform/phoneLock';
import { mustLock, setAppLock, unlockApp, unlockWithPhone, useAppLocked, watchAppLock } from './appLock';
import { isChatLocked, lockedChatOpened, markLockedChatOpened, setChatLocked } from './lockedChats';

const MINUTE = 60_000;
const leave = () => act(() => void window.dispatchEvent(new Event('pagehide')));
const comeBack = () => act(() => void window.dispatchEvent(new Event('pageshow')));

test.each([
  // [lock delay in s, ms away, whether a system dialog was the reason, whether the app locks]
  ['60', MINUTE - 1000, false, false],
  ['60', MINUTE, false, true],
  ['0', 0, false, true],
  ['1800', 29 * MINUTE, false, false],
  ['1800', 30 * MINUTE, false, true],
  ['0', 20_000, true, false],
  ['0', 2 * MINUTE, true, true],
  ['nonsense', 0, false, true],
])(
  'With a lock delay of %s s, %d ms away (because of a system dialog: %s) lock the app: %s',
  (after, ms, forQuestion, locks) => {
    expect(mustLock({ on: true, after }, { ms, forQuestion })).toBe(locks);
    expect(mustLock({ on: false, after }, { ms, forQuestion })).toBe(false);
  },
);

describe('With the lock on and no delay', () => {
  let answer: (isOwner: boolean) => void;
  let locked: { current: boolean };
  let stop: () => void;

  beforeEach(() => {
    jest.replaceProperty(phoneLock, 'exists', true);
    jest.spyOn(phoneLock, 'ask').mockImplementation(
      () =>
        new Promise((resolve) => {
          answer = resolve;
        }),
    );
    setAppLock(true, '0');
    locked = renderHook(useAppLocked).result;
    act(() => {
      stop = watchAppLock();
    });
  });
  afterEach(() => {
    act(stop);
    jest.restoreAllMocks();
  });

  // The phone's PIN screen replaces the app. Its result arrives before or after the app is in front again.
  test.each(['before', 'after'])(
    'the user unlocks only once, even if the result comes %s the app is in front again',
    async (order) => {
      expect(locked.current).toBe(true);
      const opening = unlockApp('', '');
      unlockApp('', '');
      leave();
      if (order === 'after') comeBack();
      await act(async () => {
        answer(true);
        await opening;
      });
      if (order === 'before') comeBack();
      expect(locked.current).toBe(false);
      expect(phoneLock.ask).toHaveBeenCalledTimes(1);

      leave();
      comeBack();
      expect(locked.current).toBe(true);
    },
  );

  test('cancelling a fingerprint prompt for something else does not lock the app', async () => {
    const opening = unlockApp('', '');
    await act(async () => {
      answer(true);
      await opening;
    });
    const asking = unlockWithPhone('', '');
    leave();
    comeBack();
    await act(async () => {
      answer(false);
      expect(await asking).toBe(false);
    });
    expect(locked.current).toBe(false);
  });
});

test('Each account has its own locked chats, which a restore brings back; the native part gets the same list', async () => {
  const told = jest.spyOn(RuzuCall, 'setLockedChats');
  const phoneHas = () => JSON.parse(told.mock.lastCall![0]);
  setActiveUid('awa');
  setChatLocked('one', true);
  setChatLocked('two', true);
  setChatLocked('one', true);
  expect(phoneHas()).toEqual(['one', 'two']);
  setActiveUid('bello');
  expect([isChatLocked('one'), phoneHas()]).toEqual([false, []]);
  setActiveUid('awa');
  expect([isChatLocked('one'), phoneHas()]).toEqual([true, ['one', 'two']]);

  writePref('lockedChats', '["three"]');
  await onPrefsRestored.run();
  setChatLocked('four', true);
  expect(phoneHas()).toEqual(['three', 'four']);

  // A browser can't ask for the screen lock, so it opens them all.
  expect(lockedChatOpened('three')).toBe(true);
  jest.replaceProperty(phoneLock, 'exists', true);
  expect(lockedChatOpened('three')).toBe(false);
  markLockedChatOpened('three');
  expect(lockedChatOpened('three')).toBe(true);
  leave();
  comeBack();
  expect(lockedChatOpened('three')).toBe(false);
});
