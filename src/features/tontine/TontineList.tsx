/** Home screen of the tontines: the user's own, and buttons to create, join or sponsor one. */
import { type Href, router } from 'expo-router';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { money } from '@/foundation/text/money';
import { useLoaded } from '@/foundation/timing/useLoaded';
import { EmptyState } from '@/foundation/ui/EmptyState';
import { Button, Card, Row, Sep } from '@/foundation/ui/kit';
import { LoadError } from '@/foundation/ui/LoadError';
import { SettingsPage } from '@/foundation/ui/SettingsPage';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { useOwnChange } from '@/messaging/live/useOwnChange';
import { Block, Headline, Line } from './parts';
import { Standing } from './Standing';
import { termsText, when } from './texts';
import { myTontines, type TontineSummary } from './tontines';

const go = (path: Href) => router.push(path);

export function TontineList() {
  const { t } = useI18n();
  const { value: tontines, failed, load } = useLoaded(myTontines);
  useOwnChange('tontines', load);
  return (
    <SettingsPage title={`🤝 ${t.tnTitle}`} onRefresh={load}>
      <Line>{t.tnIntro}</Line>
      <View style={styles.ways}>
        <Button icon="plus" label={t.tnNew} onPress={() => go('/tontine/new')} />
        <Card>
          <Row icon="key" title={t.tnJoinCode} onPress={() => go('/tontine/join')} />
          <Sep />
          <Row icon="heart" title={t.tnSponsorEntry} onPress={() => go('/tontine/sponsor')} />
        </Card>
      </View>
      {tontines?.map((tontine) => (
        <TontineCard key={tontine.id} tontine={tontine} />
      ))}
      {tontines?.length === 0 && <EmptyState icon="group" text={t.tnEmpty} />}
      {!tontines &&
        (failed ? <LoadError text={t.tnErrGeneric} onRetry={load} /> : <ActivityIndicator color={colors.primary} />)}
    </SettingsPage>
  );
}

function TontineCard({ tontine }: { tontine: TontineSummary }) {
  const { t, lang } = useI18n();
  const { id, emoji, name, members, max_members, status, start_at, owed_count, owed_total, receive_at } = tontine;
  return (
    <Block accent={owed_count > 0 ? colors.primary : undefined} onPress={() => go(`/tontine/${id}`)}>
      <View style={styles.head}>
        <Text aria-hidden style={styles.emoji}>
          {emoji}
        </Text>
        <View style={styles.texts}>
          <Headline>{name}</Headline>
          <Line>{termsText(tontine, t, lang)}</Line>
        </View>
      </View>
      <Standing {...{ members, max: max_members, status }} />
      {status === 'forming' && <Line>{t.tnStartsOn(when(start_at, lang, true))}</Line>}
      {(status === 'active' || status === 'done') && owed_count > 0 && (
        <Text style={styles.owed}>{t.tnOwe(money(owed_total, lang))}</Text>
      )}
      {status === 'active' && !!receive_at && <Line>{t.tnReceiveOn(when(receive_at, lang))}</Line>}
    </Block>
  );
}

const styles = StyleSheet.create({
  ways: { gap: space(3) },
  head: { flexDirection: 'row', alignItems: 'flex-start', gap: space(3) },
  emoji: { fontFamily: fonts.body, fontSize: 28, color: colors.ink },
  texts: { flex: 1, minWidth: 0, gap: 2 },
  owed: { fontFamily: fonts.bodyBold, fontSize: fs(16), color: colors.primary },
});
