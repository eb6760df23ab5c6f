/** Puts the operator's details into the legal documents, which only name them. */
import { OPERATOR, SUPPORT_EMAIL } from '@/foundation/backend/settings';

/** Values for the placeholders in the documents. Where French differs, it follows after "|". */
const DETAILS = {
  COMPANY: OPERATOR.company,
  ADDRESS: OPERATOR.address,
  COURT: OPERATOR.court,
  EMAIL: SUPPORT_EMAIL,
  RETENTION_MARKET: OPERATOR.keepsMarket,
  RETENTION_PAYMENTS: OPERATOR.keepsPayments,
  RETENTION_DELETE: '30 days|30 jours',
  // As the backend releases held money.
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
