/** What the marks of a payment request say: who has paid how much, and who only says so. */
import { money } from '@/foundation/text/money';
import type { Dictionary } from '@/i18n/en';
import { isolateNumber } from '@/i18n/isolateNumber';
import { labelled } from '@/i18n/labelled';
import type { Lang } from '@/i18n/languages';
import { listed } from '@/i18n/listed';
import { clock } from '@/i18n/times';
import type { PayMark } from '@/messaging/types';

const fcfa = (amount: number, lang: Lang) => isolateNumber(money(amount, lang));

type Mark = Pick<PayMark, 'paid_at' | 'reference' | 'amount'>;

/**
 * "said": only the payer says so. "moving": the money has not arrived yet. "less": the backend can't read how much was
 * requested, so somebody could pay less.
 */
type MarkState = 'paid' | 'less' | 'moving' | 'said';

export function stateOf({ reference, amount }: Mark, requested: number): MarkState {
  if (!reference) return amount ? 'moving' : 'said';
  // Only whole amounts are shown and paid, whatever the request says.
  return (amount ?? requested) < Math.round(requested) ? 'less' : 'paid';
}

export function markText({ paid_at, reference, amount }: Mark, state: MarkState, lang: Lang, t: Dictionary): string {
  const time = clock(paid_at);
  if (state === 'said') return t.markedPaidAt(time);
  if (state === 'moving') return t.payStatusPending;
  const paid = `${t.paidAt(time)} · ${reference}`;
  return state === 'less' ? `${fcfa(amount!, lang)} · ${paid}` : paid;
}

/** Who has paid a request in a group, in separate lines for each state. `names` are those of the marks. */
export function payersOf(
  marks: readonly PayMark[],
  names: readonly string[],
  requested: number,
  lang: Lang,
  t: Dictionary,
): string[] {
  const payersIn = (state: MarkState) =>
    marks.flatMap((mark, i) => (stateOf(mark, requested) === state ? { amount: mark.amount, name: names[i] } : []));
  // Payers who have left the group may have no name.
  const namesOf = (payers: { name?: string }[]) => listed(payers.map(({ name }) => name ?? '').filter(Boolean), lang);
  const followedBy = (text: string, payers: string) => (payers ? labelled(text, payers, lang) : text);

  const [paid, less, moving, said] = [payersIn('paid'), payersIn('less'), payersIn('moving'), payersIn('said')];
  return [
    ...(paid.length ? [followedBy(t.paidByCount(paid.length), namesOf(paid))] : []),
    ...less.map(({ amount, name }) => `${fcfa(amount!, lang)} · ${name ? t.paidAt(name) : t.paidByCount(1)}`),
    ...(moving.length ? [followedBy(t.payStatusPending, namesOf(moving))] : []),
    ...(said.length ? [t.markedPaidAt(namesOf(said) || String(said.length))] : []),
  ];
}
