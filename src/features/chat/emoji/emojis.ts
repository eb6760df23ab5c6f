/** The data of the emoji picker: groups, search results and the emoji that the account used recently. */
import { readPref, writePref } from '@/foundation/stores/prefs';
import { EMOJI_GROUPS } from './emojiTable';

export interface Emoji {
  emoji: string;
  /** In lower case; empty for recent emoji. */
  name: string;
}

interface EmojiTab {
  key: string;
  icon: string;
  items: readonly Emoji[];
}

const MOST_HITS = 200;
const MOST_RECENT = 24;

let tabs: readonly EmojiTab[] | undefined;

function itemOf(line: string): Emoji {
  const [emoji = '', name = ''] = line.split('\t');
  return { emoji, name: name.toLowerCase() };
}

/** Parsed when the picker first opens, then cached. */
export function emojiTabs(): readonly EmojiTab[] {
  tabs ??= EMOJI_GROUPS.map(({ key, icon, data }) => ({ key, icon, items: data.split('\n').map(itemOf) }));
  return tabs;
}

export function findEmoji(words: string): readonly Emoji[] {
  const wanted = words.trim().toLowerCase();
  const hits: Emoji[] = [];
  for (const { items } of emojiTabs()) {
    for (const item of items) {
      if (!item.name.includes(wanted)) continue;
      hits.push(item);
      if (hits.length === MOST_HITS) return hits;
    }
  }
  return hits;
}

/** Most recent first. */
export function recentEmoji(): string[] {
  try {
    const stored: unknown = JSON.parse(readPref('recentEmoji', ''));
    return Array.isArray(stored) ? stored.filter((emoji) => typeof emoji === 'string').slice(0, MOST_RECENT) : [];
  } catch {
    return [];
  }
}

export function noteEmoji(picked: string): void {
  const others = recentEmoji().filter((emoji) => emoji !== picked);
  writePref('recentEmoji', JSON.stringify([picked, ...others].slice(0, MOST_RECENT)));
}
