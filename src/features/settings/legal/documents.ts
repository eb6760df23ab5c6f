/** The legal documents in English and French. Users of other languages get the English ones. */
import { frenchTexts } from '@/i18n/frenchSpaces';
import { english } from './english';
import { french } from './french';
import { LEGAL_IDS, type LegalDoc, type LegalSet } from './types';

export type LegalLang = 'en' | 'fr';

export const LEGAL: Record<LegalLang, LegalSet> = { en: english, fr: frenchTexts(french) };

export const legalLang = (lang: string): LegalLang => (lang === 'fr' ? 'fr' : 'en');

export const legalDoc = (lang: LegalLang, id: string): LegalDoc | undefined =>
  LEGAL[lang][LEGAL_IDS.find((known) => known === id)!];
