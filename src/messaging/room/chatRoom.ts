/** The data of the chat screen: one open chat, kept up to date while the screen is mounted. */
import { useIsFocused } from 'expo-router';
import { useEffect, useMemo } from 'react';
import { Room, type RoomActions, type RoomView } from './room';

export type ChatRoom = RoomView & RoomActions;

/**
 * `isUnlocked` is false while a locked chat waits for the phone's screen lock; until then, nothing counts as read.
 * Without a chat or a user, nothing is loaded.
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
