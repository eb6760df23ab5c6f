import { fireEvent, render, screen, waitFor } from '@testing-library/react';
import { ExpoRoot } from 'expo-router/build/ExpoRoot';
import { Text } from 'react-native';
import { attachAlertHost } from '@/foundation/alerts';
import { setupKeys } from '@/keys/keyRing';
import { isOnWifi } from '@/media/dataMode';
import { noteNoPin } from '@/session/pinDue';
import { session } from '@/session/sessionState';
import { appOf, signIn } from '../../../../tests/support/testApp';
import { network, until } from '../../../../tests/support/testPhone';
import { backUpOrTell } from './automaticBackup';
import { BackupSettings } from './BackupSettings';
import { backupInfo, saveBackupSettings } from './backupPrefs';
import { backupNow } from './chatBackup';
import { RestoreBackup } from './RestoreBackup';

const alerts = jest.fn();

beforeAll(async () => {
  attachAlertHost(alerts);
  const { id } = await signIn();
  await setupKeys(id);
  await backupNow({ password: 'plantains at noon' });
});

test('Who has had no automatic backup for long reads since when and why, but not at each start', async () => {
  const { id } = session.get().user!;
  noteNoPin(id);
  const start = async (days: number) => {
    saveBackupSettings(id, { freq: 'daily', lastAt: Date.now() - days * 86_400_000 });
    await backUpOrTell(id);
    return alerts.mock.calls.splice(0).map(([{ message }]) => message);
  };
  jest.spyOn(console, 'warn').mockImplementation();
  network.disturb((address) => (address.includes('backup_meta') ? 'unsent' : undefined));
  expect(await start(7)).toEqual([]);
  expect(await start(8)).toEqual([expect.stringMatching(/^Last backup: \d+ \w+( \d+)?\nThe backup could not be made/)]);
  expect(await start(9)).toEqual([]);

  network.disturb();
  network.setOnline(false);
  await until(() => !isOnWifi());
  saveBackupSettings(id, { toldAt: 0 });
  expect(await start(9)).toEqual([expect.stringContaining('Automatic backups wait for Wi-Fi')]);
  network.setOnline(true);
});

test('The backup of another phone is never replaced unasked, not even before the screen has loaded', async () => {
  const { id } = session.get().user!;
  // As on the phone that the user had before.
  saveBackupSettings(id, { ownTimes: [] });
  const before = await backupInfo();

  render(<ExpoRoot context={appOf({ backup: BackupSettings })} location="/backup" />);
  for (const name of ['Back up now', 'Change password']) {
    fireEvent.click(await screen.findByRole('button', { name }, { timeout: 10_000 }));
    await waitFor(() => expect(alerts).toHaveBeenCalledWith(expect.objectContaining({ title: 'Back up now' })));
    alerts.mockClear();
    await screen.findByRole('button', { name: 'Restore your chats' });
  }
  expect(screen.queryByLabelText('Backup password again')).toBeNull();
  expect(await backupInfo()).toEqual(before);
});

test('Who can read the old messages already is not told that they stay locked without a restore', async () => {
  saveBackupSettings(session.get().user!.id, { freq: 'off' });
  render(
    <ExpoRoot context={appOf({ restore: RestoreBackup, chats: () => <Text>All chats</Text> })} location="/restore" />,
  );
  fireEvent.click(await screen.findByRole('button', { name: 'Skip' }));
  await screen.findByText('All chats');
  expect(alerts).not.toHaveBeenCalled();
});
