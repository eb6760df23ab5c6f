import type { ReactNode } from 'react';
import { type Payment, runPayment, usePayerCheck } from '@/features/wallet';
import { showAlert } from '@/foundation/alerts';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import { useI18n } from '@/i18n/engine';
import { dueErrorText } from './texts';

type PayDue = (make: () => Promise<string>, onUpdate?: (payment: Payment) => void) => Promise<void>;

/**
 * Pays one due at a time, after the payer has confirmed it. Shows an alert when the payment is refused. Otherwise
 * `onUpdate` receives each new state, the final one last. The screen must render `pinWindow` once.
 */
export function usePayDue(): { busy: boolean; payDue: PayDue; pinWindow: ReactNode } {
  const { t } = useI18n();
  const [check, pinWindow] = usePayerCheck();
  const { busy, run } = useOneAtATime();
  const payDue: PayDue = (make, onUpdate) =>
    run(async () => {
      if (!(await check())) return;
      try {
        const payment = await runPayment(await make(), onUpdate);
        onUpdate?.(payment);
      } catch (error) {
        showAlert('', dueErrorText(error, t));
      }
    });
  return { busy, payDue, pinWindow };
}
