/** The messages that match the search, below the matching chats. */
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { OPEN_LOCK } from '@/bubbles/previews';
import { Chip, ChipRow } from '@/foundation/ui/Chip';
import { EmptyState } from '@/foundation/ui/EmptyState';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import type { Dictionary } from '@/i18n/en';
import { useI18n } from '@/i18n/engine';
import { labelled } from '@/i18n/labelled';
import { clock, dayLabel } from '@/i18n/times';
import { chatName } from '@/messaging/list/chatNames';
import { openChat } from '@/messaging/list/openChat';
import type { ChatListRow, SearchHit } from '@/messaging/types';
import { AVATAR_SIZE, ChatAvatar, TEXT_START } from './ChatAvatar';
import { excerpt, type MessageSearch, PERIODS, type Period } from './messageSearch';

const PERIOD_NAMES: Record<Period, (t: Dictionary) => string> = {
  any: (t) => t.anyTime,
  today: (t) => t.today,
  week: (t) => t.last7Days,
  month: (t) => t.last30Days,
  year: (t) => t.lastYear,
};

interface MessageHitsProps {
  query: string;
  search: MessageSearch;
  chats: readonly ChatListRow[];
  myId: string;
  hidesChips: boolean;
}

export function MessageHits({ query, search, chats, myId, hidesChips }: MessageHitsProps) {
  const { t } = useI18n();
  const { isWaiting, hasHits, hasOlder, shown, senders, period, setPeriod, from, setFrom } = search;
  if (isWaiting) return <ActivityIndicator color={colors.primary} style={styles.waiting} />;
  const note = hasOlder && <Text style={styles.note}>{t.searchOlderNote}</Text>;
  if (!hasHits) return note;
  const people = [{ id: 'any', name: t.fromAnyone }, { id: myId, name: t.fromMe }, ...senders];
  return (
    <View>
      <Section title={t.messagesSection} />
      {!hidesChips && (
        <>
          <View role="radiogroup">
            <ChipRow oneLine>
              {PERIODS.map((one) => (
                <Chip key={one} label={PERIOD_NAMES[one](t)} chosen={one === period} onPress={() => setPeriod(one)} />
              ))}
            </ChipRow>
          </View>
          <View role="radiogroup">
            <ChipRow oneLine>
              {people.map(({ id, name }) => (
                <Chip key={id} label={name} chosen={id === from} onPress={() => setFrom(id)} />
              ))}
            </ChipRow>
          </View>
        </>
      )}
      {shown.length > 0 ? (
        shown.map((hit) => (
          <Hit
            key={hit.id}
            hit={hit}
            query={query}
            chat={chats.find((row) => row.conversation_id === hit.conversation_id)}
          />
        ))
      ) : (
        <EmptyState icon="search" text={t.noResults} />
      )}
      {note}
    </View>
  );
}

export const Section = ({ title }: { title: string }) => (
  <Text role="heading" style={styles.section}>
    {title}
  </Text>
);

function Hit({ hit, query, chat }: { hit: SearchHit; query: string; chat?: ChatListRow }) {
  const { t, lang } = useI18n();
  const { id, conversation_id, created_at, sender_name, is_group, body } = hit;
  const [before, words, after] = excerpt(body, query);
  return (
    <Tap
      role="button"
      onPress={() => openChat(conversation_id, { jump: id, jat: created_at })}
      style={({ pressed }) => [styles.hit, pressed && styles.pressed]}
    >
      <View style={styles.face}>{chat && <ChatAvatar row={chat} />}</View>
      <View style={styles.top}>
        <Text numberOfLines={1} style={styles.title}>
          {chat ? chatName(chat) : hit.chat_title}
        </Text>
        <Text style={styles.time}>
          {dayLabel(created_at, lang, t.today, t.yesterday)} {clock(created_at)}
        </Text>
      </View>
      <Text numberOfLines={2} style={styles.body}>
        {is_group && sender_name ? labelled(sender_name, '', lang) : ''}
        {hit.exposed && OPEN_LOCK}
        {hit.auto && labelled(t.autoReplyTag, '', lang)}
        {before}
        <Text style={styles.words}>{words}</Text>
        {after}
      </Text>
    </Tap>
  );
}

const styles = StyleSheet.create({
  waiting: { padding: 24 },
  note: {
    paddingHorizontal: 32,
    paddingVertical: 16,
    fontFamily: fonts.body,
    fontSize: fs(14),
    lineHeight: fs(20),
    color: colors.muted,
    textAlign: 'center',
  },
  section: {
    paddingHorizontal: 16,
    paddingTop: 14,
    paddingBottom: 4,
    fontFamily: fonts.bodyBold,
    fontSize: fs(14),
    color: colors.muted,
  },
  hit: {
    gap: 3,
    minHeight: AVATAR_SIZE + 20,
    justifyContent: 'center',
    paddingStart: TEXT_START,
    paddingEnd: 16,
    paddingVertical: 10,
    outlineOffset: -2,
  },
  face: { position: 'absolute', top: 10, start: 16 },
  pressed: { backgroundColor: colors.lineSoft },
  top: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 8 },
  title: { flexShrink: 1, fontFamily: fonts.bodyBold, fontSize: fs(16.5), lineHeight: fs(22), color: colors.ink },
  time: { flexShrink: 0, fontFamily: fonts.body, fontSize: fs(12.5), color: colors.muted },
  words: { fontFamily: fonts.bodyBold, color: colors.ink },
  body: {
    alignSelf: 'flex-start',
    maxWidth: '100%',
    fontFamily: fonts.body,
    fontSize: fs(15),
    lineHeight: fs(20),
    color: colors.muted,
  },
});
