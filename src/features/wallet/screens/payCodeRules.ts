/** Decides from the backend's warnings whether a person can be paid by code. */
import type { PayWarning } from '../payCodes';

const BLOCKING: readonly PayWarning[] = ['self', 'suspended', 'blocked', 'frozen', 'used'];

export const isBlocked = (warnings: readonly PayWarning[]): boolean => warnings.some((word) => BLOCKING.includes(word));

/** Whether the payer must confirm that they know this person. */
export const needsConfirmation = (warnings: readonly PayWarning[]): boolean =>
  !isBlocked(warnings) &&
  (warnings.includes('reported') || (warnings.includes('new_account') && warnings.includes('first_payment')));

/**
 * Whether this is a payment code rather than a user id from a link. Payments by payment code have no buyer protection.
 */
export const isPaymentCode = (code: string): boolean => code.length === 12;
