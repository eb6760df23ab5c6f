/** A list of the user's chats to choose from, with a button that sends something to them. */
import { memo, useCallback, useMemo, useRef, useState } from 'react';
import { ActivityIndicator, FlatList, StyleSheet, Text, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { Avatar, GroupAvatar } from '@/features/people';
import { searchable } from '@/foundation/text/searchable';
import { useFormScroll } from '@/foundation/ui/formScroll';
import { Icon } from '@/foundation/ui/icons/Icon';
import { KeyboardRoom } from '@/foundation/ui/keyboard';
import { SearchField, Tap, TopBar } from '@/foundation/ui/kit';
import { Spoken } from '@/foundation/ui/Spoken';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { useNamedChats } from '@/messaging/list/ChatsProvider';
import { chatName, isNotesChat, useNotesLabel } from '@/messaging/list/chatNames';
import type { ChatListRow } from '@/messaging/types';

interface ChatPickerProps {
  title: string;
  /** What is sent, in one or two lines. */
  about?: string;
  /** What the user must know before sending. */
  note?: string;
  /** Ids of chats in the order in which they were ticked. */
  chosen: readonly string[];
  choose: (conv: string) => void;
  busy: boolean;
  onSend: () => void;
}

export function ChatPicker({ title, about, note, chosen, choose, busy, onSend }: ChatPickerProps) {
  const { t } = useI18n();
  const [query, setQuery] = useState('');
  const rows = useTargets(query);
  const formScroll = useFormScroll();
  const latest = useRef(choose);
  latest.current = choose;
  const toggle = useCallback((conv: string) => latest.current(conv), []);
  return (
    <SafeAreaView style={styles.screen}>
      <KeyboardRoom style={styles.column}>
        <TopBar title={title} />
        {!!about && (
          <Text numberOfLines={2} style={styles.about}>
            {about}
          </Text>
        )}
        {!!note && <Text style={styles.note}>{note}</Text>}
        <SearchField label={t.searchChats} value={query} onChange={setQuery} />
        <FlatList
          data={rows}
          extraData={chosen}
          keyExtractor={({ conversation_id }) => conversation_id}
          renderItem={({ item }) => (
            <ChatChoice row={item} isTicked={chosen.includes(item.conversation_id)} toggle={toggle} />
          )}
          keyboardShouldPersistTaps="handled"
          ListEmptyComponent={query ? <Text style={styles.none}>{t.noResults}</Text> : null}
          style={[styles.list, formScroll]}
        />
        <Spoken text={chosen.length > 0 ? t.selectedCount(chosen.length) : ''} />
        {chosen.length > 0 && (
          <View style={styles.bar}>
            <Text style={styles.count}>{t.selectedCount(chosen.length)}</Text>
            <Tap
              role="button"
              aria-label={t.send}
              aria-disabled={busy}
              disabled={busy}
              onPress={onSend}
              style={({ pressed }) => [styles.send, pressed && styles.pressedSend]}
            >
              {busy ? <ActivityIndicator color={colors.white} /> : <Icon name="send" size={24} color={colors.white} />}
            </Tap>
          </View>
        )}
      </KeyboardRoom>
    </SafeAreaView>
  );
}

/** The chats in which the user can write. Locked chats appear only after the phone's owner has opened them. */
function useTargets(query: string): ChatListRow[] {
  const chats = useNamedChats();
  useNotesLabel();
  return useMemo(() => {
    const words = searchable(query.trim());
    return (chats ?? []).filter(
      (row) =>
        row.kind !== 'business' &&
        row.kind !== 'official' &&
        !row.read_only &&
        searchable(chatName(row)).includes(words),
    );
  }, [chats, query]);
}

interface ChatChoiceProps {
  row: ChatListRow;
  isTicked: boolean;
  toggle: (conv: string) => void;
}

const ChatChoice = memo(function ChatChoice({ row, isTicked, toggle }: ChatChoiceProps) {
  const name = chatName(row);
  return (
    <Tap
      role="checkbox"
      aria-checked={isTicked}
      aria-label={name}
      onPress={() => toggle(row.conversation_id)}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      {row.is_group ? (
        <GroupAvatar path={row.photo_path} size={44} isNotes={isNotesChat(row)} />
      ) : (
        <Avatar id={row.other_id ?? row.conversation_id} name={name} path={row.photo_path} size={44} />
      )}
      <Text numberOfLines={1} style={styles.name}>
        {name}
      </Text>
      <View style={[styles.tick, isTicked && styles.ticked]}>
        {isTicked && <Icon name="check" size={16} color={colors.white} strokeWidth={2.8} />}
      </View>
    </Tap>
  );
});

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: colors.ground },
  column: { flex: 1, width: '100%', maxWidth: 560, alignSelf: 'center' },
  about: {
    marginHorizontal: space(4),
    marginBottom: space(3),
    paddingHorizontal: space(3),
    paddingVertical: space(2),
    borderStartWidth: 3,
    borderColor: colors.primary,
    borderRadius: radius.sm,
    fontFamily: fonts.body,
    fontSize: fs(15),
    lineHeight: fs(21),
    color: colors.inkSoft,
    backgroundColor: colors.surface,
  },
  note: {
    marginHorizontal: space(4),
    marginBottom: space(3),
    fontFamily: fonts.body,
    fontSize: fs(14),
    lineHeight: fs(20),
    color: colors.muted,
  },
  list: { marginTop: space(2) },
  none: { padding: space(8), fontFamily: fonts.body, fontSize: fs(16), color: colors.muted, textAlign: 'center' },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(3),
    minHeight: 62,
    paddingHorizontal: space(4),
    paddingVertical: space(2),
    outlineOffset: -2,
  },
  pressed: { backgroundColor: colors.lineSoft },
  name: { flex: 1, fontFamily: fonts.bodyBold, fontSize: fs(16.5), lineHeight: fs(22), color: colors.ink },
  tick: {
    width: 26,
    height: 26,
    borderRadius: 13,
    borderWidth: 2,
    borderColor: colors.line,
    alignItems: 'center',
    justifyContent: 'center',
  },
  ticked: { borderColor: colors.primary, backgroundColor: colors.primary },
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: space(4),
    paddingVertical: space(2.5),
    borderTopWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.surface,
  },
  count: { fontFamily: fonts.bodySemi, fontSize: fs(16), color: colors.ink },
  send: {
    width: 52,
    height: 52,
    borderRadius: 26,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.primary,
  },
  pressedSend: { opacity: 0.85 },
});
