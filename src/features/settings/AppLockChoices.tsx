/** The switch and delay of the app lock. Browsers have no screen lock to ask for, so they don't show it. */
import { showAlert } from '@/foundation/alerts';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import { ToggleRow } from '@/foundation/ui/kit';
import { useI18n } from '@/i18n/engine';
import { canUseBiometrics, setAppLock, unlockWithPhone, useAppLockSettings } from '@/keys/appLock';
import { phoneLock } from '@/platform/phoneLock';
import { ChoiceRow } from './ChoiceRow';
import { SettingsCard } from './SettingsCard';

export function AppLockChoices() {
  const { t } = useI18n();
  const { on, after } = useAppLockSettings();
  const { run } = useOneAtATime();
  if (!phoneLock.exists) return null;

  const turn = async (wanted: boolean) => {
    if (wanted && !(await canUseBiometrics())) return showAlert('', t.noFingerprint);
    if (await unlockWithPhone(t.unlockRuzuvavi, t.cancel)) setAppLock(wanted);
  };
  return (
    <SettingsCard title={t.appLock} icons={false}>
      <ToggleRow
        title={t.fingerprintLock}
        hint={t.fingerprintLockHint}
        value={on}
        onChange={(wanted) => run(() => turn(wanted))}
      />
      {on && (
        <ChoiceRow
          title={t.lockWhen}
          choices={[
            { value: '0', label: t.lockImmediately },
            { value: '60', label: t.lockAfter1m },
            { value: '1800', label: t.lockAfter30m },
          ]}
          value={after}
          otherwise={t.lockAfter30m}
          onPick={(seconds) => setAppLock(true, seconds)}
        />
      )}
    </SettingsCard>
  );
}
