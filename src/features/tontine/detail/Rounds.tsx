import { Fragment } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { money } from '@/foundation/text/money';
import { Card, Sep } from '@/foundation/ui/kit';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { Line, Tag } from '../parts';
import { when } from '../texts';
import type { TontineRound } from '../tontines';

/** All rounds with their receivers and dates. */
export function Rounds({ rounds, myId }: { rounds: readonly TontineRound[]; myId: string }) {
  const { t, lang } = useI18n();
  const stateOf = ({ status, pot, paid, total }: TontineRound) => {
    if (status === 'closed') return <Tag label={money(pot, lang)} tone="ok" />;
    return status === 'open' ? <Tag label={`${paid}/${total}`} tone="warn" /> : <Tag label={t.tnPending} tone="mute" />;
  };
  return (
    <Card title={t.tnRoundsTitle}>
      {rounds.map((round, at) => (
        <Fragment key={round.n}>
          {at > 0 && <Sep inset={56} />}
          <View style={styles.row}>
            <Text style={styles.number}>{round.n}</Text>
            <View style={styles.who}>
              <Line strong>{round.recipient === myId ? t.tnYouReceive : (round.recipientName ?? '?')}</Line>
              <Line>{when(round.dueAt, lang)}</Line>
            </View>
            {stateOf(round)}
          </View>
        </Fragment>
      ))}
    </Card>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(3),
    minHeight: 60,
    paddingHorizontal: space(4),
    paddingVertical: space(2),
  },
  number: { minWidth: 24, textAlign: 'center', fontFamily: fonts.display, fontSize: fs(18), color: colors.muted },
  who: { flex: 1, minWidth: 0 },
});
