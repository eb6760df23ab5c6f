import { router } from 'expo-router';
import { confirm } from '@/foundation/alerts';
import { appLanguage, stringsFor } from '@/i18n/engine';
import { labelled } from '@/i18n/labelled';
import { dayLabel } from '@/i18n/times';
import { isPinOpen } from '@/session/pinDue';
import { backupSettings, isBackupLate, saveBackupSettings } from './backupPrefs';
import { autoBackupIfDue } from './chatBackup';

/**
 * Makes the automatic backup if it is due. Tells the user why there has been none for long: they would rely on one that is
 * months old.
 */
export async function backUpOrTell(uid: string): Promise<void> {
  const outcome = await autoBackupIfDue();
  if (outcome !== 'waits' && outcome !== 'failed') return;
  const { lastAt } = backupSettings(uid);
  if (!lastAt || !isBackupLate(uid) || isPinOpen()) return;
  saveBackupSettings(uid, { toldAt: Date.now() });
  const lang = await appLanguage();
  const t = stringsFor(lang);
  const day = dayLabel(new Date(lastAt).toISOString(), lang, t.today, t.yesterday);
  confirm(t, {
    title: t.chatBackup,
    message: `${labelled(t.lastBackup, day, lang)}\n${outcome === 'waits' ? t.backupWaits : t.backupFailed}`,
    action: t.openSettings,
    onConfirm: () => router.push('/settings/backup'),
    isDestructive: false,
  });
}
