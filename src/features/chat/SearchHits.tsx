import { useEffect } from 'react';
import { ScrollView, StyleSheet, Text, useWindowDimensions } from 'react-native';
import { Tap } from '@/foundation/kit';
import { colors, fonts, fs } from '@/foundation/theme';
import { clock, dayLabel } from '@/foundation/times';
import { plainText } from '@/messages/richText';
import { searchMessages } from '@/messaging/messageService';
import type { SearchHit } from '@/messaging/types';
import type { OpenChat } from './chatState';

const REST_MS = 350;
const SHORTEST = 2;

/** What was found in this chat, over the messages. */
export function SearchHits({ chat }: { chat: OpenChat }) {
  const { conv, t, state, hold } = chat;
  const { height } = useWindowDimensions();
  const text = state.use(({ searching, searchText }) => (searching ? searchText.trim() : ''));
  const hits = state.use(({ searchHits }) => searchHits);
  const isActive = text.length >= SHORTEST;

  useEffect(() => {
    if (!isActive) return;
    let isCurrent = true;
    const timer = setTimeout(async () => {
      const searchHits = await searchMessages(text, conv).catch(() => []);
      // An answer to an earlier text may come last.
      if (isCurrent) hold({ searchHits });
    }, REST_MS);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [isActive, text, conv, hold]);

  if (!isActive || !hits) return null;
  return (
    <ScrollView keyboardShouldPersistTaps="handled" style={[styles.panel, { maxHeight: 0.45 * height }]}>
      <Text aria-live="polite" style={styles.count}>
        {t.resultsCount(hits.length)}
      </Text>
      {hits.map((hit) => (
        <Hit key={hit.id} chat={chat} hit={hit} />
      ))}
    </ScrollView>
  );
}

function Hit({ chat, hit }: { chat: OpenChat; hit: SearchHit }) {
  const { t, lang, nameOf, hold, jumpTo } = chat;
  const { created_at, sender_id, sender_name, body } = hit;
  const when = `${dayLabel(created_at, lang, t.today, t.yesterday)} ${clock(created_at)}`;
  const open = () => {
    hold({ searchHits: null });
    jumpTo(hit);
  };
  return (
    <Tap role="button" onPress={open} style={({ pressed }) => [styles.hit, pressed && styles.pressed]}>
      <Text numberOfLines={1} style={styles.who}>
        {[nameOf(sender_id) || sender_name, when].filter(Boolean).join(' · ')}
      </Text>
      <Text numberOfLines={2} style={styles.body}>
        {plainText(body)}
      </Text>
    </Tap>
  );
}

const styles = StyleSheet.create({
  panel: {
    flexGrow: 0,
    backgroundColor: colors.surface,
    borderBottomWidth: 1,
    borderBottomColor: colors.line,
  },
  count: {
    paddingHorizontal: 16,
    paddingVertical: 8,
    fontFamily: fonts.bodySemi,
    fontSize: fs(13),
    color: colors.muted,
  },
  hit: {
    minHeight: 52,
    paddingHorizontal: 16,
    paddingVertical: 8,
    gap: 2,
    alignItems: 'flex-start',
    outlineOffset: -2,
  },
  pressed: { backgroundColor: colors.lineSoft },
  who: { fontFamily: fonts.bodySemi, fontSize: fs(13), color: colors.muted },
  body: { fontFamily: fonts.body, fontSize: fs(15), lineHeight: fs(20), color: colors.ink },
});
