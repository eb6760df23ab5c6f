import type { Room } from 'livekit-client';
import { useEffect, useRef, useState } from 'react';
import type { CallRoomProps } from '../roomTypes';
import { type JoinedRoom, joinRoom } from './joinRoom';
import { RoomView } from './RoomView';
import { useLatest } from './useLatest';

/** Joins a call's media room and renders it. New access creates a new room. */
export function CallRoom(props: CallRoomProps) {
  const { url, token, active, confirmed = true } = props;
  const latest = useLatest(props);
  const joined = useRef<JoinedRoom>(null);
  const [shown, setShown] = useState<{ room: Room; count: number }>();

  useEffect(() => {
    const { e2eeKey, video, isGroup } = latest.current;
    const attempt = joinRoom({
      url,
      token,
      e2eeKey,
      video,
      isGroup,
      isActive: () => latest.current.active,
      isConfirmed: () => latest.current.confirmed ?? true,
      isHere: async () => (await latest.current.isHere?.()) ?? false,
      onRoom: (room) => setShown((before) => ({ room, count: (before?.count ?? 0) + 1 })),
      onError: (reason) => latest.current.onError?.(reason),
      onTakenOver: () => latest.current.onTakenOver?.(),
    });
    joined.current = attempt;
    return () => attempt.leave();
  }, [url, token, latest]);

  const part = active && (confirmed ? 'confirmed' : 'answered');
  useEffect(() => {
    if (part) joined.current?.takePart();
  }, [part]);

  return shown ? <RoomView key={shown.count} {...props} room={shown.room} /> : props.panel;
}
