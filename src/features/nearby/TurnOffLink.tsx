import { StyleSheet, Text } from 'react-native';
import { attempt, confirm } from '@/foundation/alerts';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { forgetArea } from './following';
import type { Nearby } from './status';

export function TurnOffLink({ nearby }: { nearby: Nearby }) {
  const { t } = useI18n();
  const turnOff = () => {
    attempt(t, () => nearby.disable());
    forgetArea();
  };
  const ask = () =>
    confirm(t, { title: t.nearbyTurnOffQ, message: t.nearbyTurnOffHint, action: t.nearbyTurnOff, onConfirm: turnOff });
  return (
    <Tap role="button" onPress={ask} style={({ pressed }) => [styles.link, pressed && styles.pressed]}>
      <Text style={styles.text}>{t.nearbyTurnOff}</Text>
    </Tap>
  );
}

const styles = StyleSheet.create({
  link: { alignSelf: 'center', justifyContent: 'center', minHeight: 44, paddingHorizontal: space(4) },
  pressed: { opacity: 0.6 },
  text: { fontFamily: fonts.bodySemi, fontSize: fs(15), color: colors.inkSoft, textDecorationLine: 'underline' },
});
