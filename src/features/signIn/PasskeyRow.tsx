import { StyleSheet, Text, View } from 'react-native';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { isolateNumber } from '@/i18n/isolateNumber';
import { formatPhone } from '@/session/phoneNumbers';

interface PasskeyRowProps {
  /** Shown when it is unclear which number the passkey belongs to. */
  phone?: string;
  disabled: boolean;
  onPress: () => void;
}

/** Button to sign in with a fingerprint or face. */
export function PasskeyRow({ phone, disabled, onPress }: PasskeyRowProps) {
  const { t } = useI18n();
  return (
    <Tap
      role="button"
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.row, pressed && styles.pressed, disabled && styles.disabled]}
    >
      <Icon name="fingerprint" color={colors.forest} />
      <View style={styles.texts}>
        <Text style={styles.label}>{t.signInWithPasskey}</Text>
        {phone && <Text style={styles.phone}>{isolateNumber(formatPhone(phone))}</Text>}
      </View>
      <Icon name="chevron" size={18} color={colors.muted} />
    </Tap>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(3),
    minHeight: 60,
    paddingHorizontal: space(4),
    paddingVertical: space(2.5),
    borderRadius: radius.md,
    backgroundColor: colors.forestTint,
  },
  pressed: { opacity: 0.8 },
  disabled: { opacity: 0.45 },
  texts: { flex: 1, gap: 2 },
  label: { fontFamily: fonts.bodySemi, fontSize: fs(15), color: colors.ink },
  phone: { fontFamily: fonts.body, fontSize: fs(14), color: colors.inkSoft, writingDirection: 'ltr' },
});
