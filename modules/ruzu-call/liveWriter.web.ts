/** Shares this browser's position while a page of the app is open. */
import { followPosition } from '@/platform/position.web';
import type { Place } from '@/platform/types';
import { createLiveSharing, MOVING_MS } from './liveSharing';

const sharing = createLiveSharing(follow);
let place: Place | undefined;
let stopFollowing: (() => void) | undefined;
let timer: ReturnType<typeof setInterval> | undefined;

const write = () => sharing.write(place);

function follow(): void {
  if (!sharing.all().size) {
    stopFollowing?.();
    stopFollowing = undefined;
    clearInterval(timer);
    timer = undefined;
    place = undefined;
    return;
  }
  if (stopFollowing) return;
  timer = setInterval(write, MOVING_MS);
  const move = (next: Place) => {
    const isFirst = !place;
    place = next;
    if (isFirst) write();
  };
  // An old position that is sent again would look like a current one.
  const lose = () => {
    place = undefined;
  };
  stopFollowing = followPosition(move, sharing.giveUp, lose);
}

export const liveWriter = {
  startLiveLocation(messageId: string, token: string, key: string, until: number): void {
    sharing.start(messageId, { token, key, until });
    write();
  },
  stopLiveLocation: sharing.stop,
  liveShares: (): unknown[] => [...sharing.all().keys()],
};

setTimeout(() => sharing.all().size && follow());
