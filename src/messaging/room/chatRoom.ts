/** What the chat screen draws from: one open chat, kept current for as long as the screen lives. */
import { useIsFocused } from 'expo-router';
import { useEffect, useMemo } from 'react';
import { Room, type RoomActions, type RoomView } from './room';

export type ChatRoom = RoomView & RoomActions;

/**
 * `isUnlocked`: false while a locked chat waits to be opened by its owner; nothing counts as read until then. Without a chat
 * or a user nothing is loaded.
 */
export function useChatRoom(
  conv: string | null | undefined,
  user: { id: string } | null | undefined,
  isUnlocked = true,
): ChatRoom {
  const uid = user?.id;
  const room = useMemo(() => new Room(conv ?? '', uid ?? ''), [conv, uid]);
  const isShown = useIsFocused() && isUnlocked;
  useEffect(() => (room.conv && room.uid ? room.open() : undefined), [room]);
  useEffect(() => room.setShown(isShown), [room, isShown]);
  const view = room.view.use();
  return useMemo(() => ({ ...view, ...room.actions }), [view, room]);
}
