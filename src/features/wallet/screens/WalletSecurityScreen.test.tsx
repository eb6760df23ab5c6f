import { act, configure, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { ExpoRoot } from 'expo-router/build/ExpoRoot';
import * as alerts from '@/foundation/alerts';
import { signOut } from '@/session/signOut';
import { appOf, signIn } from '../../../../tests/support/testApp';
import { holdAnswers } from '../../../../tests/support/testPeople';
import { network } from '../../../../tests/support/testPhone';
import { walletSecurity, walletSetLimits } from '../account';
import { WalletSecurityScreen } from './WalletSecurityScreen';

configure({ asyncUtilTimeout: 10_000 });
afterEach(signOut);

test('A limit that another device has lowered stays so when the other one is changed here', async () => {
  await signIn();
  const alert = jest.spyOn(alerts, 'showAlert').mockReturnValue();
  render(<ExpoRoot context={appOf({ security: WalletSecurityScreen })} location="/security" />);
  const [perPayment] = await screen.findAllByRole('radio', { name: '100,000' });
  await walletSetLimits(500_000, 500_000);
  await act(async () => void fireEvent.click(perPayment!));
  await act(async () => void fireEvent.click(screen.getByRole('button', { name: 'Save' })));
  await waitFor(() => expect(alert).toHaveBeenCalledWith('', 'Limits saved.'));
  expect(await walletSecurity()).toMatchObject({ perLimit: 100_000, dailyLimit: 500_000, pending: null });
});

test('A limit that is chosen right after another one was saved stays chosen', async () => {
  await signIn();
  const alert = jest.spyOn(alerts, 'showAlert').mockReturnValue();
  render(<ExpoRoot context={appOf({ security: WalletSecurityScreen })} location="/security" />);
  const perDay = async (amount: string) => (await screen.findAllByRole('radio', { name: amount })).at(-1)!;
  const choose = async (amount: string) => {
    const chip = await perDay(amount);
    await act(async () => void fireEvent.click(chip));
  };

  await choose('25,000');
  const release = holdAnswers((address) => address.includes('wallet_security_get'));
  const save = await screen.findByRole('button', { name: 'Save' });
  await act(async () => void fireEvent.click(save));
  await waitFor(() => expect(alert).toHaveBeenCalledWith('', 'Limits saved.'));
  await choose('100,000');
  await act(async () => release());
  await waitFor(() => expect(save.getAttribute('aria-busy')).not.toBe('true'));
  expect((await perDay('100,000')).getAttribute('aria-checked')).toBe('true');
});

test('A limit that was lowered by mistake and saved without a response can be raised again', async () => {
  await signIn();
  const { perLimit } = await walletSecurity();
  render(<ExpoRoot context={appOf({ security: WalletSecurityScreen })} location="/security" />);
  const choose = async (amount: number) =>
    fireEvent.click((await screen.findAllByRole('radio', { name: amount.toLocaleString('en') }))[0]!);
  await choose(5000);
  network.disturb((address) => (address.includes('wallet_set_limits') ? 'unanswered' : undefined));
  const save = screen.getByRole('button', { name: 'Save' });
  await act(async () => void fireEvent.click(save));
  await waitFor(async () => expect(await walletSecurity()).toMatchObject({ perLimit: 5000 }));
  await screen.findByRole('button', { name: 'Save', busy: false });
  network.disturb();
  await choose(perLimit);
  await waitFor(() => expect(save.getAttribute('aria-disabled')).not.toBe('true'));
  fireEvent.click(save);
  await screen.findByText(/^A higher limit is on its way/);
  await waitFor(async () => expect((await walletSecurity()).pending).toMatchObject({ per: perLimit }));
});
