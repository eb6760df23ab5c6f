import { StyleSheet, View } from 'react-native';
import { space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { Block, Headline, Line, Tag } from '../parts';
import { STATUS_TONES, statusText, termsText, when } from '../texts';
import type { Tontine, TontineMember } from '../tontines';

export function Terms({ tontine, members }: { tontine: Tontine; members: readonly TontineMember[] }) {
  const { t, lang } = useI18n();
  const { status, max, note, startAt } = tontine;
  return (
    <Block>
      <Headline>{termsText(tontine, t, lang)}</Headline>
      <View style={styles.state}>
        <Line>{t.tnMembersOf(members.length, max)}</Line>
        <Tag label={statusText(status, t)} tone={STATUS_TONES[status] ?? 'mute'} />
      </View>
      {!!note && <Line strong>{note}</Line>}
      {status === 'forming' && <Line>{t.tnAutoStart(when(startAt, lang, true))}</Line>}
    </Block>
  );
}

const styles = StyleSheet.create({
  state: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: space(2),
  },
});
