import { EventEmitter } from 'node:events';
import { act, renderHook } from '@testing-library/react';
import { DisconnectReason, type Room, RoomEvent } from 'livekit-client';
import { useHostControls } from './hostControls';

test.each([
  ['removed', DisconnectReason.PARTICIPANT_REMOVED],
  ['ended', DisconnectReason.ROOM_DELETED],
  [null, DisconnectReason.CLIENT_INITIATED],
])('a user who was invited from outside the chat learns why the call ended: %s', (why, reason) => {
  const room = new EventEmitter();
  const { result } = renderHook(() => useHostControls(room as unknown as Room, undefined, true, () => {}));
  act(() => void room.emit(RoomEvent.Disconnected, reason));
  expect(result.current.kicked).toBe(why);
});
