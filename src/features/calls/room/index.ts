/** The media room of a call. Its client is large, so it loads while the phone rings or calls. */
import { lazyViews } from '@/foundation/ui/lazyViews';
import type { CallRoomProps } from '../roomTypes';

const roomView = lazyViews(() => import('./ui'));
export const CallRoom = roomView('CallRoom', ({ face }: CallRoomProps) => face ?? null);
export { LimitBanner } from './LimitBanner';
export { useAloneTimer, useCallTimeLimit } from './limitTimers';
export { hostAction, joinRefusal, requestAdmission, roomAccess } from './roomAccess';
export { callRoomName, linkRoomName } from './roomNames';
