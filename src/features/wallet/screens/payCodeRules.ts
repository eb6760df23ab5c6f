/** What the backend warns of before somebody is paid by a code, and what follows from it. */
import type { PayWarning } from '../payCodes';

const BLOCKING: readonly PayWarning[] = ['self', 'suspended', 'blocked', 'frozen', 'used'];

export const isBlocked = (warnings: readonly PayWarning[]): boolean => warnings.some((word) => BLOCKING.includes(word));

/** Whether the payer must say that they know this person. */
export const needsYes = (warnings: readonly PayWarning[]): boolean =>
  !isBlocked(warnings) &&
  (warnings.includes('reported') || (warnings.includes('new_account') && warnings.includes('first_payment')));

/** A code that is scanned from somebody, as opposed to the link of a person. Who pays by one gets no protection. */
export const isScanned = (code: string): boolean => code.length === 12;
