import { act, renderHook } from '@testing-library/react';
import { useLayoutEffect } from 'react';
import { LanguageProvider } from '@/i18n/engine';
import { phoneLock } from '@/platform/phoneLock';
import { setAppLock, unlockApp, watchAppLock } from './appLock';
import { setChatLocked } from './lockedChats';
import { useUnlocked } from './useUnlocked';

let mockIsOnTop = true;
jest.mock('expo-router', () => ({
  useIsFocused: () => mockIsOnTop,
  useNavigation: () => ({ isFocused: () => mockIsOnTop }),
}));

const leave = jest.fn();
function useScreen() {
  useLayoutEffect(watchAppLock, []);
  return useUnlocked('chat', leave);
}

test('A locked chat asks after the app is unlocked, and a call that interrupts the prompt stays open', async () => {
  const answers: ((isOwner: boolean) => void)[] = [];
  jest.replaceProperty(phoneLock, 'exists', true);
  jest.spyOn(phoneLock, 'canAsk').mockResolvedValue(true);
  const ask = jest.spyOn(phoneLock, 'ask').mockImplementation(() => new Promise((resolve) => answers.push(resolve)));
  const answer = (isOwner: boolean) => act(async () => answers.pop()!(isOwner));
  setChatLocked('chat', true);
  setAppLock(true, '0');

  const { result, rerender } = renderHook(useScreen, { wrapper: LanguageProvider });
  await act(async () => {});
  expect(ask).not.toHaveBeenCalled();
  act(() => void unlockApp('Unlock', 'Cancel'));
  await answer(true);
  expect(ask).toHaveBeenCalledTimes(2);

  mockIsOnTop = false;
  rerender();
  await answer(false);
  expect(leave).not.toHaveBeenCalled();
  mockIsOnTop = true;
  rerender();
  await act(async () => {});
  await answer(true);
  expect([result.current, ask.mock.calls.length]).toEqual([true, 3]);
});
