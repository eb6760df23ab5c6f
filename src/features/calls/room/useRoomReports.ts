/** Reports events in the room to the screen that shows it. */
import { useEffect, useRef } from 'react';
import type { CallRoomProps } from '../roomTypes';
import type { HostControls } from './hostControls';
import type { RoomState } from './roomState';
import { useLatest } from './useLatest';

/** After a reconnect the client's list of participants is empty for a moment. Others who reconnect are missing just as long. */
const LEFT_MS = 4000;

export function useRoomReports(
  { isConnected, others }: RoomState,
  kicked: HostControls['kicked'],
  props: CallRoomProps,
): void {
  const latest = useLatest(props);
  const hadOthers = useRef(false);
  const count = others.length;
  const ids = others.map(({ identity }) => identity).join();
  const hasMedia = others.some(({ trackPublications }) => trackPublications.size > 0);

  useEffect(() => {
    if (isConnected) latest.current.onConnected?.();
  }, [isConnected, latest]);
  useEffect(() => {
    if (hasMedia) latest.current.onRemoteMedia?.();
  }, [hasMedia, latest]);
  useEffect(() => void latest.current.onPeople?.(count, ids ? ids.split(',') : []), [count, ids, latest]);
  useEffect(() => {
    if (kicked) latest.current.onKicked?.(kicked);
  }, [kicked, latest]);
  useEffect(() => {
    if (count) hadOthers.current = true;
    if (count || !isConnected || !hadOthers.current) return;
    const timer = setTimeout(() => {
      hadOthers.current = false;
      latest.current.onAllLeft?.();
    }, LEFT_MS);
    return () => clearTimeout(timer);
  }, [count, isConnected, latest]);
}
