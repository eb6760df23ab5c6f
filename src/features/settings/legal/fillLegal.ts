/** Replaces the placeholders in the legal documents with the operator's details. */
import { OPERATOR, SUPPORT_EMAIL } from '@/foundation/backend/settings';

/** Values of the placeholders. A French variant follows after "|". */
const DETAILS = {
  COMPANY: OPERATOR.company,
  ADDRESS: OPERATOR.address,
  COURT: OPERATOR.court,
  EMAIL: SUPPORT_EMAIL,
  RETENTION_MARKET: OPERATOR.keepsMarket,
  RETENTION_PAYMENTS: OPERATOR.keepsPayments,
  RETENTION_DELETE: '30 days|30 jours',
  // Must match the time after which the backend releases held payments.
  RELEASE_DAYS: '7',
  DECISION_DAYS: '5',
};

export function fillLegal(text: string, lang: string): string {
  const isFrench = lang === 'fr';
  return text.replace(/\{([A-Z_]+)\}/g, (place, name: string) => {
    if (!Object.hasOwn(DETAILS, name)) return place;
    const [english, french = english] = DETAILS[name as keyof typeof DETAILS].split('|');
    return (isFrench ? french : english) || (isFrench ? '[à compléter]' : '[to be completed]');
  });
}
