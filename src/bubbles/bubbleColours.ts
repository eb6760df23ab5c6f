/** Owns the colours of the user's own bubbles: a default for all chats, and exceptions for single chats. */
import { createContext } from 'react';
import { createChatChoice } from '@/foundation/stores/chatChoice';
import { colors } from '@/foundation/ui/theme';

/** Stored by name, so that the default follows the theme. */
const TABLE = {
  ruzu: colors.primary,
  forest: '#1F4A3C',
  blue: '#1F5F99',
  purple: '#5B3FA0',
  teal: '#0F766E',
  pink: '#B83280',
  brown: '#8A4B1F',
  slate: '#374151',
  orange: '#C2410C',
  olive: '#3F6212',
  navy: '#1E3A8A',
  wine: '#7F1D1D',
} as const;

type Name = keyof typeof TABLE;

export const BUBBLE_COLORS: readonly string[] = Object.values(TABLE);

const isName = (value: string): value is Name => Object.hasOwn(TABLE, value);
const choice = createChatChoice<Name>('ruzuvavi.bubbles', 'ruzu', isName);

export const bubbleColorFor = (conversationId?: string | null): string => TABLE[choice.of(conversationId)];
export const useBubbleColor = (conversationId?: string | null): string => TABLE[choice.use(conversationId)];

/** Sets one of `BUBBLE_COLORS` for one chat or as the default; null removes the choice. */
export async function setBubbleColor(color: string | null, conversationId?: string | null): Promise<void> {
  const name = (Object.keys(TABLE) as Name[]).find((known) => TABLE[known] === color);
  if (color === null || name) await choice.set(name ?? null, conversationId);
}

/** The colour of own bubbles in the open chat, provided to its message list. */
export const BubbleColorContext = createContext<string>(colors.primary);
