import { useCallback, useState } from 'react';
import { refundEscrow, releaseEscrow } from '@/features/wallet';
import { money } from '@/foundation/text/money';
import type { Dictionary } from '@/i18n/en';
import { useI18n } from '@/i18n/engine';
import { formatPhone, unbroken } from '@/session/phoneNumbers';
import { useSession } from '@/session/SessionProvider';
import { AdminShell, Chips, forTeam, Muted, PagedList, useActions, useConfirm, usePages } from '../kit';
import {
  type AdminPaymentRow,
  PAYMENT_FILTERS,
  type PaymentFilter,
  payments,
  payoutDone,
  payoutRefund,
  payoutTake,
} from './moneyService';
import { isRefund, PaymentCard, targetOf } from './PaymentCard';

const PAGE = 30;

const labelOf = (filter: PaymentFilter, t: Dictionary): string =>
  ({
    manual: t.admPayFilterManual,
    undecided: t.tnTitle,
    all: t.admPayFilterAll,
    held: t.admPayFilterHeld,
    paying_out: t.admPayFilterPayingOut,
    refunding: 'refunding',
    completed: t.admPayFilterCompleted,
    failed: t.admPayFilterFailed,
    refunded: t.admPayFilterRefunded,
  })[filter];

/** An unknown `filter` counts as "manual". */
export const AdminPayments = forTeam((t) => t.admPayments, Payments);

function Payments({ filter: wanted }: { filter?: string }) {
  const { t, lang } = useI18n();
  const uid = useSession().user?.id;
  const [filter, setFilter] = useState(PAYMENT_FILTERS.find((one) => one === wanted) ?? 'manual');
  const pages = usePages<AdminPaymentRow>(
    useCallback((before) => payments(filter, before, PAGE), [filter]),
    PAGE,
  );
  const { busy, run } = useActions(pages.load);
  const [confirmWindow, ask] = useConfirm();

  const settle = async (payment: AdminPaymentRow, back: boolean) => {
    const payer = unbroken(formatPhone(payment.payer_phone) || '—');
    const [title, message] = back
      ? [t.admPayoutRefund, t.admPayoutRefundAsk(money(payment.amount, lang), payer)]
      : [t.admPayoutDone, t.admPayoutDoneAsk(money(payment.due, lang), unbroken(targetOf(payment)))];
    const note = await ask({
      title,
      message,
      danger: back,
      confirmLabel: t.admConfirm,
      noteLabel: t.admPayoutNote,
      noteRequired: true,
    });
    if (note !== null) await run(payment.id, () => (back ? payoutRefund : payoutDone)(payment.id, note));
  };
  const decide = async ({ id, amount, payer_name: payer, payee_name: payee }: AdminPaymentRow, back: boolean) => {
    const title = back ? t.admPayReturn : t.admPayGive;
    const message = [(back ? payer : payee) || '—', money(amount, lang)].join(' · ');
    if ((await ask({ title, message, danger: back, confirmLabel: t.admConfirm })) === null) return;
    await run(id, () => (back ? refundEscrow : releaseEscrow)(id));
  };
  const take = async (payment: AdminPaymentRow) => {
    const { id, taken_by: holder, taken_name: name, payee_name: payee } = payment;
    const message = [
      holder && t.admPayoutTakeAsk(name || '—'),
      // The team may still decide to pay them, for example for what a customer has received.
      payment.payee_suspended && !isRefund(payment) && [payee || '—', t.admSuspended].join(' · '),
    ]
      .filter(Boolean)
      .join('\n\n');
    if (message && (await ask({ title: t.admPayoutTake, message, confirmLabel: t.yes })) === null) return;
    await run(id, () => payoutTake(id, holder));
  };
  return (
    <AdminShell title={t.admPayments} onRefresh={pages.load}>
      {confirmWindow}
      <Chips
        label={t.admPayments}
        options={PAYMENT_FILTERS.map((key) => ({ key, label: labelOf(key, t) }))}
        value={filter}
        onChange={setFilter}
      />
      {filter === 'manual' && <Muted>{t.admManualIntro}</Muted>}
      <PagedList pages={pages}>
        {(payment) => (
          <PaymentCard
            key={payment.id}
            payment={payment}
            busy={busy.has(payment.id)}
            isMine={!!uid && payment.taken_by === uid}
            onTake={() => take(payment)}
            onDone={() => settle(payment, false)}
            onRefund={() => settle(payment, true)}
            onDecide={(back) => decide(payment, back)}
          />
        )}
      </PagedList>
    </AdminShell>
  );
}
