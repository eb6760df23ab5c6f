import { StyleSheet, Text, View } from 'react-native';
import { showAlert } from '@/foundation/alerts';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Body, Button } from '@/foundation/ui/kit';
import { openSettingsPage } from '@/foundation/ui/permissionServices';
import { ensurePermission, openAppSettings } from '@/foundation/ui/permissions';
import { SettingsPage } from '@/foundation/ui/SettingsPage';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import type { Dictionary } from '@/i18n/en';
import { useI18n } from '@/i18n/engine';
import { position } from '@/platform/position';
import { showMe } from './following';
import { tellProblem } from './problems';
import type { Nearby } from './status';
import { TurnOffLink } from './TurnOffLink';

/** Nobody is seen, and sees others, before they ask for it. */
export function HiddenPage({ nearby }: { nearby: Nearby }) {
  const { t } = useI18n();
  const { busy, run } = useOneAtATime();
  const isOver = nearby.status.visibleUntil !== null;
  const show = () =>
    run(async () => {
      // The page itself says what for.
      if (!(await ensurePermission('location', t, { quiet: true }))) return tellRefused(t);
      const place = await position.rough().catch(() => null);
      if (!place) return showAlert('', t.locationFailed);
      try {
        nearby.note({ enabled: true, visibleUntil: await showMe(place) });
      } catch (error) {
        tellProblem(error, nearby, t);
      }
    });
  return (
    <SettingsPage title={t.nearbyTitle}>
      <View style={styles.box}>
        <View style={styles.tile}>
          <Icon name="location" size={32} color={colors.primary} />
        </View>
        <Text role="heading" aria-live="polite" style={styles.title}>
          {isOver ? t.nearbyHourOver : t.nearbyNotVisible}
        </Text>
        <Body style={styles.text}>{t.nearbyShowHint}</Body>
      </View>
      <Button label={busy ? t.nearbyFinding : t.nearbyShowMe} disabled={busy} onPress={show} />
      <TurnOffLink nearby={nearby} />
    </SettingsPage>
  );
}

function tellRefused(t: Dictionary): void {
  const cancel = { text: t.cancel, style: 'cancel' as const };
  const open = { text: t.contactsOpenSettings, onPress: openAppSettings };
  showAlert(t.permTitle, t.nearbyLocationDenied, openSettingsPage ? [cancel, open] : [cancel]);
}

const styles = StyleSheet.create({
  box: {
    alignItems: 'center',
    gap: space(3),
    padding: space(5),
    borderRadius: radius.xl,
    backgroundColor: colors.surface,
  },
  tile: {
    width: 68,
    height: 68,
    borderRadius: 34,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.tint,
  },
  title: { fontFamily: fonts.bodyBold, fontSize: fs(18), lineHeight: fs(24), color: colors.ink, textAlign: 'center' },
  text: { textAlign: 'center', color: colors.inkSoft },
});
