/** Codes that are scanned to pay somebody, the links that hold them, and payments to a number. */
import { callProcedure } from '@/foundation/backend/procedure';

export type PayWarning =
  'self' | 'suspended' | 'blocked' | 'frozen' | 'used' | 'reported' | 'new_account' | 'first_payment' | 'shop';

export interface PayCode {
  /** 12 signs, or the id of a person who was named by their link. */
  code: string;
  owner: {
    id: string;
    name: string;
    avatarPath: string | null;
    shop: boolean;
    /** The last digits of the number. */
    phoneHint: string;
    ageDays: number;
  };
  /** The amount of a payment code made for one sale; null when the payer types it. */
  amount: number | null;
  note: string | null;
  warnings: PayWarning[];
}

/** Takes a code or a user's id. Null: there is none, or its time is up. */
export const resolvePayCode = (code: string) => callProcedure<PayCode | null>('pay_code_resolve', { p_code: code });
export const myPayCode = () => callProcedure<string>('pay_code_mine');
/** The old one pays nobody from now on. */
export const newPayCode = () => callProcedure<string>('pay_code_rotate');
/** Creates a payment code for one sale, valid for half an hour. */
export const saleCode = (amount: number, note = '') =>
  callProcedure<string>('pay_code_sale', { p_amount: Math.round(amount), p_note: note });

export const payCodeLink = (code: string): string => `ruzuvavi://pc/${code}`;

/** The code or the user's id in a scanned link; null for all other texts. */
export function parsePayLink(text: string): string | null {
  const [, code, user] = /^ruzuvavi:\/\/(?:pc\/([a-z\d]{12})|pay\/([a-f\d-]{36}))$/i.exec(text.trim()) ?? [];
  return code?.toUpperCase() ?? user?.toLowerCase() ?? null;
}

/** Reports the receiver of a payment, so that others are warned before they pay them. */
export const reportPayment = (pid: string, reason = '') => callProcedure('pay_report', { pid, p_reason: reason });

interface NumberPayment {
  amount: number;
  /** Number in E.164 of a receiver without an account. */
  to: string;
  name: string;
  fromPhone: string;
  note?: string;
}
/** Gives the payment's id. */
export const sendToNumber = ({ amount, to, name, fromPhone, note = '' }: NumberPayment): Promise<string> =>
  callProcedure('pay_send_number', {
    p_amount: Math.round(amount),
    p_to_phone: to,
    p_name: name,
    from_phone: fromPhone,
    p_note: note,
  });
