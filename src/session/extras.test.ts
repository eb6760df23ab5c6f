import { person } from '../../tests/support/testPeople';
import { network, signUp, until } from '../../tests/support/testPhone';

/** Only devices with an address book silence unknown callers. */
const withAddressBook = () => {
  const { addressBook } = require('@/platform/addressBook') as typeof import('@/platform/addressBook');
  Object.assign(addressBook, { exists: true });
};

const more = () => ({
  book: withAddressBook(),
  extras: require('./extras') as typeof import('./extras'),
  net: (require('@/platform/network') as typeof import('@/platform/network')).network,
});

test('The setting to silence unknown callers reaches the backend after a lost connection, and for each account', async () => {
  const awa = await person('Awa', { withKeys: false, more });
  const told: string[] = [];
  let isLost = true;
  network.disturb((address) => {
    if (!address.includes('set_silence_unknown_calls')) return undefined;
    told.push(isLost ? 'lost' : 'told');
    return isLost ? 'unsent' : undefined;
  });
  expect(awa.extras.extraOn('silenceUnknown')).toBe(false);
  awa.extras.setExtra('silenceUnknown', true);
  expect(awa.extras.extraOn('silenceUnknown')).toBe(true);
  await until(() => told.length === 1);

  isLost = false;
  network.setOnline(false);
  await until(() => !awa.net.isOnline());
  network.setOnline(true);
  await until(() => told.includes('told'));

  await awa.signOut.signOut();
  await signUp(awa, 'Ben');
  await until(() => told.length === 3);
  expect(awa.extras.extraOn('silenceUnknown')).toBe(true);
});
