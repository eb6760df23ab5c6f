/** The media room of a call. Its media client is large, so the room's code loads while the phone rings. */
import { lazyViews } from '@/foundation/ui/lazyViews';
import type { CallRoomProps } from '../roomTypes';

const load = () => import('./ui');
const roomView = lazyViews(load);
/** For screens that will show a room as soon as they have access to it. */
export const preloadRoom = (): void => void load().catch(() => {});
export const CallRoom = roomView('CallRoom', ({ panel }: CallRoomProps) => panel ?? null);
export { LimitBanner } from './LimitBanner';
export { useAloneTimer, useCallTimeLimit } from './limitTimers';
export { cancelAdmission, hostAction, joinRefusal, requestAdmission, roomAccess } from './roomAccess';
export { callRoomName, linkRoomName } from './roomNames';
