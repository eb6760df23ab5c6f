export const LEGAL_IDS = ['terms', 'privacy', 'protection', 'payments', 'sellers', 'rules', 'legal'] as const;
type LegalId = (typeof LEGAL_IDS)[number];

export interface LegalSection {
  /** Begins with its number. */
  h: string;
  /** Paragraphs. One that belongs to a list brings its own mark. */
  p: string[];
}

/** Introductions and paragraphs may name the operator's details as "{COMPANY}". */
export interface LegalDoc {
  title: string;
  intro: string;
  sections: LegalSection[];
}

export type LegalSet = Record<LegalId, LegalDoc>;
