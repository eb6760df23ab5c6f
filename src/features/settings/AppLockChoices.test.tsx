import { act, render, screen } from '@testing-library/react';
import { LanguageProvider } from '@/i18n/engine';
import { appLockOn, setAppLock } from '@/keys/appLock';
import { phoneLock } from '@/platform/phoneLock';
import { AppLockChoices } from './AppLockChoices';

test.each([
  ['The phone’s owner turns the app lock on', { before: false, canAsk: true, isOwner: true, after: true }],
  ['The phone’s owner turns the app lock off', { before: true, canAsk: true, isOwner: true, after: false }],
  ['Another person cannot turn the app lock off', { before: true, canAsk: true, isOwner: false, after: true }],
  [
    'A phone without a screen lock cannot use the app lock',
    { before: false, canAsk: false, isOwner: true, after: false },
  ],
])('%s', async (_name, { before, canAsk, isOwner, after }) => {
  jest.replaceProperty(phoneLock, 'exists', true);
  jest.spyOn(phoneLock, 'canAsk').mockResolvedValue(canAsk);
  jest.spyOn(phoneLock, 'ask').mockResolvedValue(isOwner);
  setAppLock(before);
  render(
    <LanguageProvider>
      <AppLockChoices />
    </LanguageProvider>,
  );
  const toggle = await screen.findByRole('switch');
  await act(async () => toggle.click());
  expect(appLockOn()).toBe(after);
  expect(screen.queryByText('After 1 minute') !== null).toBe(after);
});
