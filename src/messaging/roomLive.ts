/** The live feed of one open chat: which rows it listens to, and what each means for the room. */
import { createArrivalOrder } from './arrivalOrder';
import { openChannel, type RowFeed } from './liveChannel';
import type { ChangedChat, ChangedMember } from './memberChanges';
import { unlockList } from './messageService';
import type { RoomDetails } from './roomDetails';
import { roomFeeds } from './roomFeeds';
import type { RoomSides } from './roomSides';
import type { LiveLocationRow, Message, MessagePin, PayMark, PollVote, Reaction, ViewOnceOpen } from './types';

export interface RoomParts {
  details: RoomDetails;
  sides: RoomSides;
  /** What somebody was typing has come. */
  hasSent(userId: string): void;
  takeMessage(message: Message, isNew: boolean): void;
  hasMessage(id: string): boolean;
  load(): void;
  /** Rows may have changed since the first load began, of which nobody told. */
  lookAgain(): void;
}

export function openRoomFeed(conv: string, uid: string, room: RoomParts): () => void {
  const { details, sides } = room;
  const inOrder = createArrivalOrder();
  const ofChat = `conversation_id=eq.${conv}`;
  let isOpen = true;

  function hearMessage(row: Message, isNew: boolean) {
    if (isNew && row.kind === 'system') details.refreshSoon();
    if (isNew) room.hasSent(row.sender_id);
    inOrder(unlockList([row]), (opened) => {
      if (!isOpen) return;
      if (opened?.[0]) room.takeMessage(opened[0], isNew);
      else room.load();
    });
  }

  /** Rows that go name no chat, so those of all chats are heard of. */
  const side = <Row>(table: string, take: (row: Row, gone: boolean) => void): RowFeed[] => {
    const hear = (row: object, gone: boolean) => take(row as Row, gone);
    return [
      { table, event: '*', filter: ofChat, hear },
      { table, event: 'DELETE', hear },
    ];
  };

  const rows: RowFeed[] = [
    { table: 'messages', event: 'INSERT', filter: ofChat, hear: (row) => hearMessage(row as Message, true) },
    { table: 'messages', event: 'UPDATE', filter: ofChat, hear: (row) => hearMessage(row as Message, false) },
    ...side<Reaction>('message_reactions', (row, gone) => sides.reactions.hear(row, gone)),
    ...side<PollVote>('poll_votes', (row, gone) => sides.votes.hear(row, gone)),
    ...side<PayMark>('pay_marks', (row, gone) => sides.paid.hear(row, gone)),
    ...side<LiveLocationRow>('live_locations', (row, gone) => sides.live.hear(row, gone)),
    ...side<MessagePin>('message_pins', sides.hearPin),
    {
      table: 'view_once_opens',
      event: 'INSERT',
      filter: `user_id=eq.${uid}`,
      hear(row) {
        if (room.hasMessage((row as ViewOnceOpen).message_id)) sides.opens.hear(row as ViewOnceOpen, false);
      },
    },
    {
      table: 'conversation_members',
      event: '*',
      filter: ofChat,
      hear: (row, gone) => (gone ? details.refreshSoon() : details.hearMember(row as ChangedMember)),
    },
    {
      table: 'conversations',
      event: 'UPDATE',
      filter: `id=eq.${conv}`,
      hear: (row) => details.hearChat(row as ChangedChat),
    },
  ];
  const feeds = roomFeeds();
  const closers = feeds.map((feed) => feed.opened?.(conv));
  const channel = openChannel(`room-${conv}`, {
    rows: [...rows, ...feeds.flatMap((feed) => feed.rows(conv, uid))],
    onJoined: (again) => again && room.load(),
    onRowsFlow: room.lookAgain,
  });
  return () => {
    isOpen = false;
    channel.close();
    for (const close of closers) close?.();
  };
}
