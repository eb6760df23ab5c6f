import { person } from '../../../../tests/support/testPeople';
import { network } from '../../../../tests/support/testPhone';

const more = () => ({ ...(require('./deleteAccount') as typeof import('./deleteAccount')) });

test('Only the owner can delete the account, and an expired session does not count as deleted', async () => {
  const awa = await person('Awa', { more });
  await awa.chats.setPin('111222');
  expect(await awa.deleteAccount('+237650000000', '111222')).toBe('phone_mismatch');
  expect(await awa.deleteAccount(awa.phone)).toBe('pin_required');
  expect(await awa.deleteAccount(awa.phone, '222111')).toBe('pin_wrong');

  const isCall = (address: string) => address.includes('ruzu-delete-account');
  network.disturb((address) =>
    isCall(address) ? Response.json({ message: 'Invalid JWT' }, { status: 401 }) : undefined,
  );
  expect(await awa.deleteAccount(awa.phone, '111222')).toBe('failed');
  const portal = (type: string) => new Response('<title>Free Wi-Fi</title>', { headers: { 'Content-Type': type } });
  for (const answer of [portal('text/html'), portal('text/plain'), Response.json({})]) {
    network.disturb((address) => (isCall(address) ? answer : undefined));
    expect(await awa.deleteAccount(awa.phone, '111222')).toBe('failed');
  }
  network.disturb((address) => (isCall(address) ? 'unanswered' : undefined));
  expect(await awa.deleteAccount(awa.phone, '111222')).toBe('failed');
  network.disturb();
  expect(await awa.deleteAccount(awa.phone, '111222')).toBe('deleted');
});
