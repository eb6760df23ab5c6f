import { fireEvent, render, screen, waitFor } from '@testing-library/react';
import { ExpoRoot } from 'expo-router/build/ExpoRoot';
import { attachAlertHost } from '@/foundation/alerts';
import { setupKeys } from '@/keys/keyRing';
import { requestCode, verifyCode } from '@/session/codeSignIn';
import { saveProfile } from '@/session/ownProfile';
import { session } from '@/session/sessionState';
import { appOf } from '../../../../tests/support/testApp';
import { newPhoneNumber, TEST_CODE } from '../../../../tests/support/testPhone';
import { BackupSettings } from './BackupSettings';
import { backupInfo, saveBackupSettings } from './backupPrefs';
import { backupNow } from './chatBackup';

test('The backup of another phone is never replaced unasked, not even before the screen has loaded', async () => {
  const alerts = jest.fn();
  attachAlertHost(alerts);
  await requestCode(newPhoneNumber());
  await verifyCode(TEST_CODE);
  await saveProfile('Awa');
  const { id } = session.get().user!;
  await setupKeys(id);
  await backupNow({ password: 'plantains at noon' });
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
