/** Colours of everything drawn on a bubble. */
import { colors, isDark } from '@/foundation/ui/theme';

export interface Ink {
  text: string;
  /** Times, small icons and secondary lines. */
  soft: string;
  link: string;
  /** Mentions, and the bars beside quotes. */
  accent: string;
  /** Background of quotes and cards, and thin lines and borders. */
  box: string;
  line: string;
  code: string;
}

/** Light gold in every theme, because own bubbles have a deep colour in the dark theme too. */
const LIGHT_GOLD = '#FCEFC7';

const OWN: Ink = {
  text: colors.white,
  soft: 'rgba(255,255,255,0.9)',
  link: colors.white,
  accent: LIGHT_GOLD,
  box: 'rgba(0,0,0,0.14)',
  line: 'rgba(255,255,255,0.35)',
  code: 'rgba(0,0,0,0.15)',
};

const OTHERS: Ink = {
  text: colors.ink,
  soft: colors.muted,
  link: colors.primary,
  accent: colors.forest,
  // The theme's own line colour would be invisible on a dark bubble.
  box: isDark ? 'rgba(255,255,255,0.06)' : colors.lineSoft,
  line: colors.line,
  code: isDark ? 'rgba(255,255,255,0.08)' : 'rgba(0,0,0,0.06)',
};

export const inkOf = (mine: boolean): Ink => (mine ? OWN : OTHERS);

const NAME_COLOURS = isDark
  ? ['#F08A6C', '#6FCFA8', '#F2C45A', '#B79CF0', '#7CB8F0', '#F08AB4']
  : ['#B2432A', '#1F7A5C', '#A06A00', '#6B3FA0', '#1F5F8B', '#9C2F5B'];

/** Gives a person the same colour in every chat and on every device. */
export function nameColour(userId: string): string {
  let hash = 0;
  for (let i = 0; i < userId.length; i++) hash = (Math.imul(hash, 31) + userId.charCodeAt(i)) | 0;
  return NAME_COLOURS[Math.abs(hash) % NAME_COLOURS.length]!;
}
