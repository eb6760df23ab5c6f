import { StyleSheet, Text, View } from 'react-native';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { labelled } from '@/i18n/labelled';
import { type Country, flag } from './countries';

/** Shows the country code in front of a phone number, and opens the list of countries. */
export function CountryButton({ country, onPress }: { country: Country; onPress: () => void }) {
  const { t, lang } = useI18n();
  return (
    <Tap
      role="button"
      aria-label={labelled(t.countryChange, `+${country.dial}`, lang)}
      hitSlop={6}
      onPress={onPress}
      style={({ pressed }) => [styles.button, pressed && styles.pressed]}
    >
      <View style={styles.inside}>
        <Text style={styles.flag}>{flag(country.code)}</Text>
        <Text style={styles.dial}>+{country.dial}</Text>
        <Icon name="chevronDown" size={16} color={colors.muted} />
      </View>
    </Tap>
  );
}

const styles = StyleSheet.create({
  button: { alignSelf: 'stretch', justifyContent: 'center', marginVertical: space(1) },
  pressed: { opacity: 0.6 },
  inside: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: 34,
    paddingEnd: space(2.5),
    borderEndWidth: 1,
    borderColor: colors.line,
  },
  flag: { fontFamily: fonts.body, fontSize: fs(22) },
  dial: { fontFamily: fonts.bodyBold, fontSize: fs(17), color: colors.ink },
});
