import { lazyViews } from '@/foundation/ui/lazyViews';

export const peopleView = lazyViews(() => import('./ui'));
export { chatWith, whyNoChat } from './chatWith';
export { Avatar, GroupAvatar } from './faces/Avatar';
export { freshAvatarUrl } from './faces/avatarLinks';
export { UserBadge } from './faces/Badge';
export { holdsNumber } from './holdsNumber';
export { InfoPage, RowCard, useNoticeChoices } from './infoParts';
export { PeoplePicker } from './PeoplePicker';
export { usePartnerInfo } from './partnerInfo';
export { usePeople } from './usePeople';
