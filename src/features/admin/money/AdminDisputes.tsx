import { router } from 'expo-router';
import { StyleSheet, Text } from 'react-native';
import { disputes, type EscrowDispute, isSuspension, refundEscrow, releaseEscrow } from '@/features/wallet';
import { hasChangedMeanwhile } from '@/foundation/errors';
import { goBack } from '@/foundation/links/goBack';
import { money } from '@/foundation/text/money';
import { useLoaded } from '@/foundation/timing/useLoaded';
import { Icon } from '@/foundation/ui/icons/Icon';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { labelled } from '@/i18n/labelled';
import { shortWhen } from '@/i18n/times';
import {
  AdminShell,
  Body,
  Btn,
  Card,
  Empty,
  failureText,
  forTeam,
  Gap,
  Line,
  Muted,
  Section,
  Spinner,
  say,
  useActions,
  useConfirm,
} from '../kit';

type Decision = 'release' | 'refund';

export const AdminDisputes = forTeam((t) => t.admDisputes, Disputes);

function Disputes() {
  const { t } = useI18n();
  const { value: rows, failed, load } = useLoaded(disputes);
  const { busy, run } = useActions(load, (error) =>
    hasChangedMeanwhile(error) ? t.changedMeanwhile : failureText(error, t),
  );
  const [confirmWindow, ask] = useConfirm();

  const decide = async ({ payment_id: id, updated_at: seen, ...names }: EscrowDispute, decision: Decision) => {
    const refunds = decision === 'refund';
    const title = refunds ? t.adminRefundAsk(names.buyer_name ?? '') : t.adminReleaseAsk(names.seller_name ?? '');
    if ((await ask({ title, confirmLabel: t.yes, danger: refunds })) === null) return;
    await run(id, () =>
      (refunds ? refundEscrow : releaseEscrow)(id, seen).catch(async (error) => {
        // Somebody else on the team may have decided meanwhile.
        if ((await disputes()).some(({ payment_id }) => payment_id === id)) throw error;
        say(t.rpHandled);
      }),
    );
  };
  return (
    <AdminShell title={t.admDisputes} onBack={goBack} onRefresh={load}>
      {confirmWindow}
      <Section title={t.adminDisputes}>
        {failed && <Muted>{t.admLoadFailed}</Muted>}
        {!rows && !failed && <Spinner />}
        {rows?.length === 0 && <Empty text={t.adminNoDisputes} />}
        {rows?.map((dispute) => (
          <DisputeCard
            key={dispute.payment_id}
            dispute={dispute}
            busy={busy.has(dispute.payment_id)}
            onDecide={(decision) => decide(dispute, decision)}
          />
        ))}
      </Section>
    </AdminShell>
  );
}

interface DisputeCardProps {
  dispute: EscrowDispute;
  busy: boolean;
  onDecide: (decision: Decision) => void;
}

function DisputeCard({ dispute, busy, onDecide }: DisputeCardProps) {
  const { t, lang } = useI18n();
  const { buyer_name: buyer, seller_name: seller, conversation_id: conv, order_id: order } = dispute;
  const [reporter, other] = dispute.dispute_by === dispute.buyer ? [buyer, seller] : [seller, buyer];
  const sides = [labelled(t.adminBuyer, buyer || '—', lang), labelled(t.adminSeller, seller || '—', lang)];
  return (
    <Card accent={colors.gold}>
      <Line>
        <Icon name="shield" size={18} color={colors.gold} />
        <Body bold>{money(dispute.amount, lang) + (dispute.test ? ' · TEST' : '')}</Body>
        <Gap />
        <Muted>{shortWhen(dispute.updated_at, lang, t.yesterday)}</Muted>
      </Line>
      {!!dispute.what && <Body>{['🛍️', dispute.what].join(' ')}</Body>}
      <Muted>{sides.join(' · ')}</Muted>
      <Words of={reporter} text={isSuspension(dispute) ? t.admSuspended : quoted(dispute.dispute_reason)} />
      {dispute.seller_answer ? (
        <Words of={other} text={quoted(dispute.seller_answer)} />
      ) : (
        <Muted>{t.adminNoAnswer}</Muted>
      )}
      {busy ? (
        <Spinner />
      ) : (
        <Line>
          <Btn label={t.adminRelease} onPress={() => onDecide('release')} />
          <Btn kind="danger" label={t.adminRefund} onPress={() => onDecide('refund')} />
          {conv && (
            <Btn
              kind="ghost"
              icon="chat"
              label={t.admMarketChatBtn}
              onPress={() => router.push(`/admin/market-chat?conv=${conv}`)}
            />
          )}
          {conv && order && (
            <Btn kind="ghost" icon="list" label={t.order} onPress={() => router.push(`/order/${order}`)} />
          )}
        </Line>
      )}
    </Card>
  );
}

const quoted = (text: string | null) => `“${text ?? ''}”`;

function Words({ of, text }: { of: string | null; text: string }) {
  const { lang } = useI18n();
  return (
    <Text selectable style={styles.words}>
      <Text style={styles.name}>{labelled(of || '—', '', lang)}</Text>
      {text}
    </Text>
  );
}

const styles = StyleSheet.create({
  words: { fontFamily: fonts.body, fontSize: fs(15.5), lineHeight: fs(22), color: colors.ink },
  name: { fontFamily: fonts.bodyBold },
});
