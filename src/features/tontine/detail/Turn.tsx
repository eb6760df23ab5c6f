import { StyleSheet, View } from 'react-native';
import { money } from '@/foundation/text/money';
import { colors, radius } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { labelled } from '@/i18n/labelled';
import { Block, Headline, Line } from '../parts';
import { when } from '../texts';
import type { TontineRound, TontineView } from '../tontines';
import { receiverText, roundText } from './shared';

/** The open or next round: who receives how much and when, and how many members have paid. */
export function Turn({ view, round }: { view: TontineView; round: TontineRound }) {
  const { t, lang } = useI18n();
  const { n, status, expected, paid, total, dueAt } = round;
  const isOpen = status === 'open';
  const percent = total ? Math.round((paid / total) * 100) : 0;
  return (
    <Block accent={isOpen ? colors.forest : undefined}>
      <Line>{roundText(view, n, t)}</Line>
      <Headline>{receiverText(round, view.me.id, t)}</Headline>
      <Line strong>{labelled(t.tnPot, money(expected, lang), lang)}</Line>
      {isOpen && (
        <View
          role="progressbar"
          aria-label={t.tnPot}
          aria-valuemin={0}
          aria-valuemax={total}
          aria-valuenow={paid}
          style={styles.track}
        >
          <View style={[styles.filled, { width: `${percent}%` }]} />
        </View>
      )}
      <Line>{[isOpen && `${paid}/${total}`, t.tnDueBy(when(dueAt, lang, true))].filter(Boolean).join(' · ')}</Line>
    </Block>
  );
}

const styles = StyleSheet.create({
  track: { height: 8, borderRadius: radius.pill, backgroundColor: colors.lineSoft, overflow: 'hidden' },
  filled: { height: '100%', borderRadius: radius.pill, backgroundColor: colors.forest },
});
