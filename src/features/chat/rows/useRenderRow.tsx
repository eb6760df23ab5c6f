/** Builds the props of the rows. The list only requests rows near the screen, and only changed ones rerender. */
import { type ReactElement, useCallback, useMemo } from 'react';
import { type ListRenderItemInfo, View } from 'react-native';
import { useDay } from '@/foundation/timing/useDay';
import { EVERYONE_WORDS } from '@/i18n/everyone';
import { dayLabel } from '@/i18n/times';
import { displayName } from '@/messaging/chatService';
import { isExposed } from '@/messaging/exposed';
import { ms } from '@/messaging/mergeMessages';
import { reminderFor, useRemindersVersion } from '@/messaging/reminders';
import { isStarred, useStarsVersion } from '@/messaging/stars';
import type { Message } from '@/messaging/types';
import type { Anchors } from '../list/anchors';
import type { EncryptionState } from '../screen/encryptionState';
import { rowTexts, type Translations } from '../slots';
import type { OpenChat } from '../state/chatState';
import { useSame, useSameMap } from '../state/useSame';
import { rowsOf } from './albums';
import { ChatRow } from './ChatRow';
import { factsOf } from './rowFacts';
import type { RowHandlers } from './rowHandlers';
import { ticksOf } from './ticks';

/** One row of a list. */
export type RowAt = Pick<ListRenderItemInfo<Message>, 'item' | 'index'>;

export const messageKey = ({ id }: Message): string => id;

/** Messages in `known` without any rows get an empty list. */
function useByMessage<R extends { message_id: string }>(
  rows: readonly R[],
  known?: ReadonlySet<string>,
): ReadonlyMap<string, readonly R[]> {
  const groups = useMemo(() => {
    const byId = new Map<string, R[]>(Array.from(known ?? [], (id) => [id, []]));
    for (const row of rows) byId.set(row.message_id, [...(byId.get(row.message_id) ?? []), row]);
    return byId;
  }, [rows, known]);
  return useSameMap(groups);
}

const NO_TEXTS: ReadonlyMap<string, Translations> = new Map();
const useNoTexts = () => NO_TEXTS;
const NO_TRANSLATIONS: Translations = {};
const HIDDEN_ROW = <View />;
/** The payers of a group payment request that nobody has paid yet. */
const NOBODY: readonly string[] = [];

/** Returns the rows of the list, newest first, and a function that renders one. */
export function useRenderRow(
  chat: OpenChat,
  handlers: RowHandlers,
  anchors: Anchors,
  { marksExposed }: Pick<EncryptionState, 'marksExposed'>,
) {
  const { t, lang, myId, messages, messagesById, members, nameOf, senderName, state, room } = chat;
  const { details, reactionsByMessage } = room;
  const isGroup = !!details?.isGroup;
  const canSend = !!details?.canSend;
  const isWithStranger = !details?.me.accepted && !messages?.some(({ sender_id }) => sender_id === myId);
  const folded = useMemo(() => rowsOf(messages ?? []), [messages]);
  const { rows } = folded;
  const albums = useSameMap(folded.albums);
  const votes = useByMessage(room.votes, room.known);
  const marks = useByMessage(room.paid, room.known);
  const live = useByMessage(room.live);
  const opens = useByMessage(room.opens);
  const payers = useSameMap(
    useMemo(
      () => new Map(Array.from(marks, ([id, rows]) => [id, rows.map((row) => senderName(row.paid_by))])),
      [marks, senderName],
    ),
  );
  const mentionNames = useSame([...members.map(displayName), ...EVERYONE_WORDS]);
  const ticks = useSame(ticksOf(members, myId));
  // The slot is filled before the first chat opens, so every render calls the same hook.
  const useTexts = rowTexts.get('translations')?.useTexts ?? useNoTexts;
  const texts = useTexts(chat);
  const starsVersion = useStarsVersion();
  const remindersVersion = useRemindersVersion();
  const today = useDay();

  const held = state.use();
  const { selectedIds, highlightedMessage, menuMessage, openedViewOnceIds } = held;
  const highlight = held.searching ? held.searchText.trim() : '';

  // biome-ignore lint/correctness/useExhaustiveDependencies: the versions and today's date stand for what is read inside
  const draw = useCallback(
    ({ item: message, index }: RowAt) => {
      const { id, sender_id, created_at, reply_to } = message;
      const { isAwaited, ...translations } = texts.get(id) ?? NO_TRANSLATIONS;
      if (isAwaited) return HIDDEN_ROW;
      const album = albums.get(id);
      const { isDayStart, isRunStart } = factsOf(message, rows[index + 1]);
      const ids = album?.map((item) => item.id) ?? [id];
      const mine = sender_id === myId;
      const newest = album?.at(-1) ?? message;
      const sentAt = ms(newest.created_at);
      const isReceived = mine && !newest.pending && !newest.meta?.unseen;
      const quoted = reply_to ? messagesById.get(reply_to) : undefined;
      const seen = opens.get(id)?.some(({ user_id }) => (user_id === myId) !== mine);
      return (
        <ChatRow
          {...handlers}
          message={message}
          mine={mine}
          isFromStranger={isWithStranger && !mine}
          isExposed={marksExposed && !mine && isExposed(message)}
          myId={myId}
          day={isDayStart ? dayLabel(created_at, lang, t.today, t.yesterday) : undefined}
          unread={anchors.first && ids.includes(anchors.first) ? anchors.count : undefined}
          isRunStart={isRunStart}
          album={album}
          senderName={isGroup && !mine && isRunStart ? senderName(sender_id) : undefined}
          read={isReceived && ticks.readUpTo >= sentAt}
          delivered={isReceived && ticks.deliveredUpTo >= sentAt}
          quoted={quoted}
          quotedName={quoted && senderName(quoted.sender_id)}
          reactions={reactionsByMessage.get(id)}
          mentionNames={mentionNames}
          {...translations}
          nameOf={nameOf}
          starred={isStarred(id)}
          reminder={!!reminderFor(id)}
          selecting={selectedIds.length > 0}
          checked={ids.every((one) => selectedIds.includes(one))}
          selected={ids.some((one) => one === highlightedMessage) || menuMessage?.id === id}
          highlight={highlight || undefined}
          onSwipeReply={canSend ? handlers.onSwipeReply : undefined}
          canVote={canSend}
          votes={votes.get(id)}
          live={live.get(id)?.[0]}
          payMarks={marks.get(id)}
          payNames={isGroup ? (payers.get(id) ?? NOBODY) : undefined}
          opened={message.view_once ? seen || openedViewOnceIds.has(id) : undefined}
        />
      );
    },
    [
      albums,
      anchors,
      canSend,
      handlers,
      highlight,
      highlightedMessage,
      isGroup,
      isWithStranger,
      lang,
      live,
      marks,
      marksExposed,
      mentionNames,
      menuMessage,
      messagesById,
      myId,
      nameOf,
      openedViewOnceIds,
      opens,
      payers,
      reactionsByMessage,
      remindersVersion,
      rows,
      senderName,
      selectedIds,
      starsVersion,
      t,
      texts,
      ticks,
      today,
      votes,
    ],
  );
  return { rows, renderRow: useMemo(() => cacheElements(draw), [draw]) };
}

/** Scrolling requests every row in the window again and again. React skips a row if it gets the very same element. */
function cacheElements(draw: (row: RowAt) => ReactElement): typeof draw {
  const drawn = new WeakMap<Message, ReactElement>();
  return (row) => {
    let element = drawn.get(row.item);
    if (element === undefined) {
      element = draw(row);
      drawn.set(row.item, element);
    }
    return element;
  };
}
