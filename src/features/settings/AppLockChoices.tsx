/** The switch of the app lock and its delay, on devices that can tell who holds them. */
import { showAlert } from '@/foundation/alerts';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import { Card, Sep, ToggleRow } from '@/foundation/ui/kit';
import { useI18n } from '@/i18n/engine';
import { canUseBiometrics, setAppLock, unlockWithPhone, useAppLockSettings } from '@/keys/appLock';
import { phoneLock } from '@/platform/phoneLock';
import { ChoiceRow } from './ChoiceRow';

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
    <Card title={t.appLock}>
      <ToggleRow
        icon="fingerprint"
        title={t.fingerprintLock}
        hint={t.fingerprintLockHint}
        value={on}
        onChange={(wanted) => run(() => turn(wanted))}
      />
      {on && (
        <>
          <Sep />
          <ChoiceRow
            icon="timer"
            title={t.lockWhen}
            labels={{ 0: t.lockImmediately, 60: t.lockAfter1m, 1800: t.lockAfter30m }}
            value={after}
            usual="1800"
            onPick={(seconds) => setAppLock(true, seconds)}
          />
        </>
      )}
    </Card>
  );
}
