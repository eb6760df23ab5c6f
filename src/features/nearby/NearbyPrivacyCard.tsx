import { router } from 'expo-router';
import { attempt } from '@/foundation/alerts';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import { Card, ToggleRow } from '@/foundation/ui/kit';
import { useI18n } from '@/i18n/engine';
import { forgetArea } from './following';
import { useNearby } from './status';

/** Turns the feature off at once. Turning it on opens the screen that explains what others will see. */
export function NearbyPrivacyCard() {
  const { t } = useI18n();
  const { status, disable } = useNearby();
  const { busy, run } = useOneAtATime();
  const change = (on: boolean) =>
    on
      ? router.push('/nearby')
      : run(async () => {
          await attempt(t, disable);
          forgetArea();
        });
  return (
    <Card title={t.nearbyTitle}>
      <ToggleRow
        icon="location"
        title={t.nearbySwitch}
        hint={t.nearbySwitchHint}
        value={status.enabled}
        disabled={busy}
        onChange={change}
      />
    </Card>
  );
}
