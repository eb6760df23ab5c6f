/** Puts together what a row shows. Only the rows near the screen are asked for, and only changed ones are drawn anew. */
import { type ReactElement, useCallback, useMemo } from 'react';
import type { ListRenderItemInfo } from 'react-native';
import { dayLabel } from '@/foundation/times';
import { displayName } from '@/messaging/chatService';
import { ms } from '@/messaging/mergeMessages';
import { reminderFor, useRemindersVersion } from '@/messaging/reminders';
import { isStarred, useStarsVersion } from '@/messaging/stars';
import type { Message } from '@/messaging/types';
import type { Anchors } from '../anchors';
import type { OpenChat } from '../chatState';
import type { RowHandlers } from '../rowHandlers';
import { ticksOf } from '../ticks';
import { useSame, useSameMap } from '../useSame';
import { albumsOf } from './albums';
import { ChatRow } from './ChatRow';
import { factsOf } from './rowFacts';

/** One row of a list. */
export type RowAt = Pick<ListRenderItemInfo<Message>, 'item' | 'index'>;

export const messageKey = ({ id }: Message): string => id;

function useByMessage<R extends { message_id: string }>(rows: readonly R[]): ReadonlyMap<string, readonly R[]> {
  const groups = useMemo(() => {
    const byId = new Map<string, R[]>();
    for (const row of rows) byId.set(row.message_id, [...(byId.get(row.message_id) ?? []), row]);
    return byId;
  }, [rows]);
  return useSameMap(groups);
}

export function useRenderRow(chat: OpenChat, handlers: RowHandlers, anchors: Anchors) {
  const { t, lang, myId, messages, messagesById, members, nameOf, state, room } = chat;
  const { details, reactionsByMessage } = room;
  const isGroup = !!details?.isGroup;
  const canSend = !!details?.canSend;
  const albums = useSameMap(useMemo(() => albumsOf(messages ?? []), [messages]));
  const votes = useByMessage(room.votes);
  const marks = useByMessage(room.paid);
  const live = useByMessage(room.live);
  const opens = useByMessage(room.opens);
  const payers = useSameMap(
    useMemo(
      () => new Map(Array.from(marks, ([id, rows]) => [id, rows.map((row) => nameOf(row.paid_by))])),
      [marks, nameOf],
    ),
  );
  const mentionNames = useSame([...members.map(displayName), t.everyone]);
  const ticks = useSame(ticksOf(members, myId));
  const starsVersion = useStarsVersion();
  const remindersVersion = useRemindersVersion();

  const held = state.use();
  const { selectedIds, highlightedMessage, menuMessage, openedViewOnceIds } = held;
  const highlight = held.searching ? held.searchText.trim() : '';

  // biome-ignore lint/correctness/useExhaustiveDependencies: the versions tell of stars and reminders, which are looked up
  const draw = useCallback(
    ({ item: message, index }: RowAt) => {
      const { id, sender_id, created_at, pending } = message;
      const album = albums.get(id);
      if (album && !album.head) return null;
      const { isDayStart, isRunStart } = factsOf(message, messages?.[index + (album?.items.length ?? 1)]);
      const ids = album?.items.map((item) => item.id) ?? [id];
      const mine = sender_id === myId;
      const sentAt = ms(created_at);
      const { reply_to } = album?.items[0] ?? message;
      const quoted = reply_to ? messagesById.get(reply_to) : undefined;
      const seen = opens.get(id)?.some(({ user_id }) => (user_id === myId) !== mine);
      return (
        <ChatRow
          {...handlers}
          message={message}
          mine={mine}
          myId={myId}
          day={isDayStart ? dayLabel(created_at, lang, t.today, t.yesterday) : undefined}
          unread={anchors.first && ids.includes(anchors.first) ? anchors.count : undefined}
          isRunStart={isRunStart}
          album={album}
          senderName={isGroup && !mine && isRunStart ? nameOf(sender_id) : undefined}
          read={mine && !pending && ticks.readUpTo >= sentAt}
          delivered={mine && !pending && ticks.deliveredUpTo >= sentAt}
          quoted={quoted}
          quotedName={quoted && nameOf(quoted.sender_id)}
          reactions={reactionsByMessage.get(id)}
          mentionNames={mentionNames}
          nameOf={nameOf}
          starred={isStarred(id)}
          reminder={!!reminderFor(id)}
          selecting={selectedIds.length > 0}
          checked={ids.every((one) => selectedIds.includes(one))}
          selected={highlightedMessage === id || menuMessage?.id === id}
          highlight={highlight || undefined}
          onSwipeReply={canSend ? handlers.onSwipeReply : undefined}
          canVote={canSend}
          votes={votes.get(id)}
          live={live.get(id)?.[0]}
          payMarks={marks.get(id)}
          payNames={isGroup ? payers.get(id) : undefined}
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
      lang,
      live,
      marks,
      mentionNames,
      menuMessage,
      messages,
      messagesById,
      myId,
      nameOf,
      openedViewOnceIds,
      opens,
      payers,
      reactionsByMessage,
      remindersVersion,
      selectedIds,
      starsVersion,
      t,
      ticks,
      votes,
    ],
  );
  return useMemo(() => onceForEach(draw), [draw]);
}

/** Scrolling asks for every row in the window again and again; the very same answer costs the list nothing. */
function onceForEach(draw: (row: RowAt) => ReactElement | null): typeof draw {
  const drawn = new WeakMap<Message, ReactElement | null>();
  return (row) => {
    let element = drawn.get(row.item);
    if (element === undefined) {
      element = draw(row);
      drawn.set(row.item, element);
    }
    return element;
  };
}
