import { act, cleanup, configure, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { ExpoRoot } from 'expo-router/build/ExpoRoot';
import * as alerts from '@/foundation/alerts';
import { mySettings } from '@/messaging/chatService';
import { signOut } from '@/session/signOut';
import { appOf, signIn } from '../../../tests/support/testApp';
import { holdAnswers } from '../../../tests/support/testPeople';
import { network } from '../../../tests/support/testPhone';
import { PrivacyScreen } from './PrivacyScreen';

configure({ asyncUtilTimeout: 10_000 });

const press = async (role: string, name: RegExp) => {
  const found = await screen.findByRole(role, { name });
  await act(async () => void fireEvent.click(found));
};
const choose = async (row: RegExp, audience: RegExp) => {
  await press('button', row);
  await press('radio', audience);
};

afterEach(async () => {
  cleanup();
  jest.restoreAllMocks();
  await signOut();
});

test('A refused change is undone with one alert, and the change made after it stays', async () => {
  await signIn();
  const alert = jest.spyOn(alerts, 'showAlert').mockReturnValue();
  render(<ExpoRoot context={appOf({ privacy: PrivacyScreen })} location="/privacy" />);
  await screen.findByRole('button', { name: /^Profile photo/ });

  let refused = 0;
  network.disturb((address) => {
    if (!address.includes('/rest/v1/profiles') || refused++) return undefined;
    return Response.json({ message: 'no' }, { status: 500 });
  });
  const release = holdAnswers((address, method) => address.includes('/rest/v1/profiles') && method === 'PATCH');
  // A choice takes effect once its menu has closed.
  await choose(/^Profile photo/, /^Nobody/);
  await screen.findByRole('button', { name: /^Profile photo.*Nobody/ });
  await choose(/^About/, /^Nobody/);
  await screen.findByRole('button', { name: /^About.*Nobody/ });
  expect(screen.queryByRole('button', { name: /^Profile photo.*Nobody/ })).not.toBeNull();
  release();

  await screen.findByRole('button', { name: /^Profile photo.*Everyone/ });
  await waitFor(async () =>
    expect(await mySettings()).toMatchObject({ privacy_photo: 'everyone', privacy_about: 'nobody' }),
  );
  expect(screen.queryByRole('button', { name: /^About.*Nobody/ })).not.toBeNull();
  expect(alert).toHaveBeenCalledTimes(1);
});
