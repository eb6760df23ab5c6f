/** The media room of a call. Its client is large, so it loads while the phone rings or calls. */
import { lazyViews } from '@/foundation/ui/lazyViews';
import type { CallRoomProps } from '../roomTypes';

const load = () => import('./ui');
const roomView = lazyViews(load);
/** Called by screens that will show a room as soon as they have its pass. */
export const loadRoomAhead = (): void => void load().catch(() => {});
export const CallRoom = roomView('CallRoom', ({ face }: CallRoomProps) => face ?? null);
export { LimitBanner } from './LimitBanner';
export { useAloneTimer, useCallTimeLimit } from './limitTimers';
export { hostAction, joinRefusal, requestAdmission, roomAccess } from './roomAccess';
export { callRoomName, linkRoomName } from './roomNames';
