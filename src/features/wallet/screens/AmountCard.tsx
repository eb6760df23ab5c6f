import type { ComponentProps, ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { AmountInput } from '../AmountInput';
import { MOST_PAYMENT } from '../paymentLimits';

interface AmountCardProps extends ComponentProps<typeof AmountInput> {
  /** A higher amount shows the error `tooMuch`. */
  most?: number;
  tooMuch?: string;
  /** Shown below the amount. */
  children?: ReactNode;
}

/** Card with an amount field and its error message. */
export function AmountCard({ most = MOST_PAYMENT, tooMuch, children, ...input }: AmountCardProps) {
  const { t } = useI18n();
  return (
    <View style={styles.card}>
      <AmountInput {...input} />
      <View aria-live="polite">
        {Number(input.value) > most && <Text style={styles.error}>{tooMuch ?? t.payErrAmount}</Text>}
      </View>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    gap: space(2),
    paddingHorizontal: space(4),
    paddingVertical: space(5),
    borderRadius: radius.xl,
    backgroundColor: colors.surface,
  },
  error: {
    fontFamily: fonts.bodyMedium,
    fontSize: fs(14.5),
    lineHeight: fs(20),
    color: colors.danger,
    textAlign: 'center',
  },
});
