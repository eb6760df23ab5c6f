import { chatView } from '@/features/chat';
import { money } from '@/foundation/text/money';
import { NothingYet } from '@/foundation/ui/lazyViews';
import type { Dictionary } from '@/i18n/en';
import { useI18n } from '@/i18n/engine';
import { isolateNumber } from '@/i18n/isolateNumber';
import { openPayment } from './pay';

const ThinBar = chatView('ThinBar', NothingYet);

export const pendingText = (amount: number, lang: string, t: Dictionary): string =>
  `${isolateNumber(money(amount, lang))} · ${t.payApproveOnPhone}`;

/** Tells the payer that a payment still waits for their approval. */
export function PendingBar({ amount }: { amount: number }) {
  const { t, lang } = useI18n();
  // The payment sheet says the same.
  const isOpen = openPayment.use((held) => !!held);
  return isOpen ? null : <ThinBar icon="clock" whole text={pendingText(amount, lang, t)} />;
}
