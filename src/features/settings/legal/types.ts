export const LEGAL_IDS = ['terms', 'privacy', 'protection', 'payments', 'sellers', 'rules', 'legal'] as const;
type LegalId = (typeof LEGAL_IDS)[number];

interface LegalSection {
  /** Heading, starting with the section number. */
  h: string;
  /** Paragraphs. List items include their own bullet. */
  p: string[];
}

/** `intro` and paragraphs may contain placeholders such as "{COMPANY}". */
export interface LegalDoc {
  title: string;
  intro: string;
  sections: LegalSection[];
}

export type LegalSet = Record<LegalId, LegalDoc>;
