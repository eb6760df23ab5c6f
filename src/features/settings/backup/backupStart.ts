/** What the start of the app does about chat backups. */
import { activeUid } from '@/foundation/stores/account';
import { loadKeys } from '@/keys/keyRing';
import { autoBackupDue, backupInfo, wasRestoreAsked } from './backupPrefs';

/** Delays the automatic backup, so that it doesn't slow down the first screens. */
const AFTER_START_MS = 8000;

/** A phone that has keys of the account is not new to it. */
export async function offerRestore(uid: string, offer: (path: string) => void): Promise<void> {
  if (wasRestoreAsked(uid) || (await loadKeys(uid))) return;
  if (await backupInfo()) offer('/restore-backup');
}

export function backUpLater(uid: string): void {
  setTimeout(async () => {
    if (activeUid() !== uid || !autoBackupDue(uid)) return;
    const ui = await import('../ui').catch(() => null);
    ui?.autoBackupIfDue();
  }, AFTER_START_MS);
}
