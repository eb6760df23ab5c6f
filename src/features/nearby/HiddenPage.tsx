import { useNavigation } from 'expo-router';
import { showAlert } from '@/foundation/alerts';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import { Button } from '@/foundation/ui/kit';
import { ensurePermission, showWayToSettings } from '@/foundation/ui/permissions';
import { Panel, SettingsPage } from '@/foundation/ui/SettingsPage';
import { useI18n } from '@/i18n/engine';
import { position } from '@/platform/position';
import { showMe } from './following';
import { handleProblem } from './problems';
import type { Nearby } from './status';
import { TurnOffLink } from './TurnOffLink';

/** Explains people nearby before the user turns it on. Until then they neither see others nor are seen. */
export function HiddenPage({ nearby }: { nearby: Nearby }) {
  const { t } = useI18n();
  const { busy, run } = useOneAtATime();
  const navigation = useNavigation();
  const isOver = nearby.status.visibleUntil !== null;
  const show = () =>
    run(async () => {
      // This page already explains why the app needs the location.
      if (!(await ensurePermission('location', t, { quiet: true })))
        return showWayToSettings(t.nearbyLocationDenied, t);
      const place = await position.rough().catch(() => null);
      // Finding the position can take long. Users who left this screen meanwhile would be visible without noticing.
      if (!navigation.isFocused()) return;
      if (!place) return showAlert('', t.locationFailed);
      try {
        nearby.note({ enabled: true, visibleUntil: await showMe(place) });
      } catch (error) {
        handleProblem(error, nearby, t);
        // The request may have succeeded although its response was lost. Nobody may be visible without knowing it.
        nearby.refresh().catch(() => {});
      }
    });
  return (
    <SettingsPage title={t.nearbyTitle}>
      <Panel icon="location" title={isOver ? t.nearbyHourOver : t.nearbyNotVisible} text={t.nearbyShowHint}>
        <Button label={busy ? t.nearbyFinding : t.nearbyShowMe} disabled={busy} onPress={show} />
      </Panel>
      <TurnOffLink nearby={nearby} />
    </SettingsPage>
  );
}
