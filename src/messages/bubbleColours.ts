/** Owns the colours that the user chose for their own bubbles: one for all chats, and one for each chat that differs. */
import { createContext } from 'react';
import { createStore } from '@/foundation/stores/store';
import { colors } from '@/foundation/ui/theme';
import { keyValue } from '@/platform/keyValue';

/** Stored by name, so that the first one follows the theme. */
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

interface Choice {
  default: Name;
  chats: Readonly<Record<string, Name>>;
}

const STORED = 'ruzuvavi.bubbles';

const choice = createStore<Choice>({ default: 'ruzu', chats: {} });

const isName = (value: unknown): value is Name => typeof value === 'string' && Object.hasOwn(TABLE, value);

/** A change waits for this, or the stored choice would come after it and undo it. */
const loaded = keyValue
  .getItem(STORED)
  .then((text) => {
    const stored = JSON.parse(text ?? 'null') as Partial<Record<keyof Choice, unknown>> | null;
    if (!stored) return;
    choice.set({
      default: isName(stored.default) ? stored.default : 'ruzu',
      chats: Object.fromEntries(
        Object.entries(stored.chats ?? {}).filter((entry): entry is [string, Name] => isName(entry[1])),
      ),
    });
  })
  .catch(() => {});

export function bubbleColorFor(conversationId?: string | null): string {
  const { default: general, chats } = choice.get();
  return TABLE[(conversationId && chats[conversationId]) || general];
}

export const useBubbleColor = (conversationId?: string | null): string =>
  choice.use(() => bubbleColorFor(conversationId));

/** One of `BUBBLE_COLORS`, for one chat or for all; null goes back to what holds otherwise. */
export async function setBubbleColor(color: string | null, conversationId?: string | null): Promise<void> {
  await loaded;
  const name = (Object.keys(TABLE) as Name[]).find((known) => TABLE[known] === color);
  if (color !== null && !name) return;
  choice.set((old) => {
    if (!conversationId) return { ...old, default: name ?? 'ruzu' };
    const { [conversationId]: _, ...others } = old.chats;
    return { ...old, chats: name ? { ...others, [conversationId]: name } : others };
  });
  keyValue.setItem(STORED, JSON.stringify(choice.get())).catch(() => {});
}

/** The colour of the open chat, for every bubble below its list. */
export const BubbleColorContext = createContext<string>(colors.primary);
