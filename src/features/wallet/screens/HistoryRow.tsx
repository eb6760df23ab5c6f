import { memo } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { money } from '@/foundation/text/money';
import { FaceRow } from '@/foundation/ui/FaceRow';
import { Icon } from '@/foundation/ui/icons/Icon';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { inOrder } from '@/i18n/inOrder';
import { shortWhen } from '@/i18n/times';
import type { PastPayment } from '../history';
import { historyStatus, historyTitle } from './historyTexts';

interface HistoryRowProps {
  payment: PastPayment;
  /** Without it the row cannot be pressed. */
  onPress?: () => void;
}

export const HistoryRow = memo(function HistoryRow({ payment, onPress }: HistoryRowProps) {
  const { t, lang } = useI18n();
  const { incoming, amount, status, test, created_at } = payment;
  const hasFailed = status === 'failed' || status === 'cancelled';
  return (
    <FaceRow
      onPress={onPress}
      face={
        <View aria-hidden style={[styles.face, incoming && styles.incoming]}>
          <Icon
            name={incoming ? 'arrowDown' : 'arrowUp'}
            size={20}
            color={incoming ? colors.forest : colors.primary}
            strokeWidth={2.2}
          />
        </View>
      }
      name={historyTitle(payment, t)}
      detail={[shortWhen(created_at, lang, t.yesterday), historyStatus(payment, t), test && 'TEST']
        .filter(Boolean)
        .join(' · ')}
      end={
        <Text style={[styles.amount, incoming && styles.gain, hasFailed && styles.failed]}>
          {inOrder(`${incoming ? '+' : '−'}${money(amount, lang)}`)}
        </Text>
      }
    />
  );
});

const styles = StyleSheet.create({
  face: {
    width: 42,
    height: 42,
    borderRadius: 21,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.tint,
  },
  incoming: { backgroundColor: colors.forestTint },
  amount: { flexShrink: 0, fontFamily: fonts.bodyBold, fontSize: fs(15), color: colors.ink },
  gain: { color: colors.forest },
  failed: { color: colors.muted, textDecorationLine: 'line-through' },
});
