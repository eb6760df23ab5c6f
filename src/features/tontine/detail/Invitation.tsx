/** Shown while a tontine waits for members: its code, and the actions to start, cancel or leave it. */
import { StyleSheet, Text } from 'react-native';
import { confirm } from '@/foundation/alerts';
import { goBack } from '@/foundation/links/goBack';
import { Button, Card, Row } from '@/foundation/ui/kit';
import { shareText } from '@/foundation/ui/share';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { Block, Line } from '../parts';
import { tontineCancel, tontineLeave, tontineStartNow } from '../tontines';
import type { Changeable } from './shared';

export function Invitation({ view, busy, change }: Changeable) {
  const { t } = useI18n();
  const { tontine, me, members } = view;
  const { id, name, code } = tontine;
  const ask = (question: string, onConfirm: () => void) =>
    confirm(t, { message: question, action: 'OK', isDestructive: false, onConfirm });
  return (
    <>
      <Block accent={colors.forest}>
        <Line>{t.tnInvite}</Line>
        <Text selectable style={styles.code}>
          {code}
        </Text>
        <Button
          variant={me.isOwner && members.length >= 3 ? 'ghost' : 'primary'}
          icon="share"
          label={t.tnShare}
          onPress={() => shareText(t.tnShareText(name, code), t)}
        />
        {me.isOwner && (
          <Button
            variant={members.length >= 3 ? 'primary' : 'ghost'}
            label={t.tnStartNow}
            disabled={members.length < 3}
            busy={busy}
            onPress={() => ask(t.tnStartNowAsk, () => change(() => tontineStartNow(id)))}
          />
        )}
      </Block>
      <Card>
        {me.isOwner ? (
          <Row
            danger
            icon="trash"
            title={t.tnCancelT}
            onPress={busy ? undefined : () => ask(t.tnCancelAsk, () => change(() => tontineCancel(id)))}
          />
        ) : (
          <Row
            danger
            icon="logout"
            title={t.tnLeave}
            onPress={busy ? undefined : () => ask(t.tnLeaveAsk, () => change(() => tontineLeave(id), goBack))}
          />
        )}
      </Card>
    </>
  );
}

const styles = StyleSheet.create({
  code: { fontFamily: fonts.bodyBold, fontSize: fs(26), letterSpacing: 4, color: colors.ink },
});
