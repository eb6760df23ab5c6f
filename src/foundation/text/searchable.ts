import { latinDigits } from './digits';

/**
 * Normalises a text for searching, which ignores accents, capitals and the script of digits. In Arabic, the accents are
 * the vowel marks and the hamza on a letter.
 */
export const searchable = (text: string): string =>
  latinDigits(text.normalize('NFD').replace(/[\u0300-\u036f\u064b-\u065f\u0670]/g, '')).toLowerCase();
