import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import { Icon, type IconName } from '@/foundation/ui/icons/Icon';
import { Body, Button, Tap } from '@/foundation/ui/kit';
import { Note, SettingsPage } from '@/foundation/ui/SettingsPage';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { handleProblem } from './problems';
import type { Nearby } from './status';

/** Explains what others will see before the user turns the feature on. */
export function OffPage({ nearby }: { nearby: Nearby }) {
  const { t } = useI18n();
  const [isAdult, setAdult] = useState(false);
  const { busy, run } = useOneAtATime();
  const points: [IconName, string][] = [
    ['user', t.nearbyPointSees],
    ['location', t.nearbyPointNever],
    ['timer', t.nearbyPointHour],
    ['eye', t.nearbyPointScreen],
    ['block', t.nearbyPointSafe],
  ];
  const turnOn = () => run(() => nearby.enable().catch((error) => handleProblem(error, nearby, t)));
  return (
    <SettingsPage title={t.nearbyTitle}>
      <Body style={styles.intro}>{t.nearbyIntro}</Body>
      <View style={styles.box}>
        {points.map(([icon, text]) => (
          <View key={icon} style={styles.point}>
            <Icon name={icon} size={21} color={colors.primary} />
            <Text style={styles.text}>{text}</Text>
          </View>
        ))}
      </View>
      <Tap
        role="checkbox"
        aria-checked={isAdult}
        onPress={() => setAdult(!isAdult)}
        style={({ pressed }) => [styles.adult, pressed && styles.pressed]}
      >
        <View style={[styles.tick, isAdult && styles.ticked]}>
          {isAdult && <Icon name="check" size={16} color={colors.white} strokeWidth={2.8} />}
        </View>
        <Text style={styles.adultText}>{t.nearbyAdult}</Text>
      </Tap>
      <Button label={busy ? t.nearbyTurningOn : t.nearbyTurnOn} disabled={!isAdult || busy} onPress={turnOn} />
      <Note>{t.nearbyOffHint}</Note>
    </SettingsPage>
  );
}

const styles = StyleSheet.create({
  intro: { marginHorizontal: space(1) },
  box: { gap: space(4), padding: space(4), borderRadius: radius.lg, backgroundColor: colors.surface },
  point: { flexDirection: 'row', gap: space(3) },
  text: { flex: 1, fontFamily: fonts.body, fontSize: fs(15), lineHeight: fs(21), color: colors.inkSoft },
  adult: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(3),
    minHeight: 56,
    paddingHorizontal: space(4),
    borderRadius: radius.lg,
    backgroundColor: colors.surface,
  },
  pressed: { backgroundColor: colors.lineSoft },
  tick: {
    width: 26,
    height: 26,
    borderRadius: 8,
    borderWidth: 2,
    borderColor: colors.muted,
    alignItems: 'center',
    justifyContent: 'center',
  },
  ticked: { borderColor: colors.primary, backgroundColor: colors.primary },
  adultText: { flex: 1, fontFamily: fonts.bodySemi, fontSize: fs(16), color: colors.ink },
});
