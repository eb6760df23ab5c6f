import { SUPPORT_EMAIL } from '@/foundation/backend/settings';
import type { Dictionary } from '@/i18n/en';
import { labelled } from '@/i18n/labelled';

/** Only the team can help somebody who has forgotten the PIN. */
export const pinLockedText = (t: Pick<Dictionary, 'pinLocked' | 'helpContact'>, lang: string): string =>
  `${t.pinLocked}\n${labelled(t.helpContact, SUPPORT_EMAIL, lang)}`;
