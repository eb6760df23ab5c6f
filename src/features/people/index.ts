/*
 * Gathers the people feature's parts under one import path: components, hooks and functions are
 * plain re-exports, while the views in `./ui` sit behind a dynamic import.
 */
import { lazyViews } from '@/foundation/ui/lazyViews';

/**
 * The import sits inside a function, so loading this module doesn't evaluate `./ui`. A static
 * re-export from there would undo that.
 */
export const peopleView = lazyViews(() => import('./ui'));
export { chatWith, whyNoChat } from './chatWith';
export { useContacts } from './contacts/contacts';
export { joinedAlertOn, setJoinedAlert } from './contacts/contactsJoined';
export { storedContacts } from './contacts/contactsStored';
export { Avatar, GroupAvatar, StoredPhoto } from './faces/Avatar';
export { freshAvatarUrl } from './faces/avatarLinks';
export { Badge, UserBadge } from './faces/Badge';
export { type BadgeStatus, badgeMyStatus, badgeName, forgetBadges } from './faces/badges';
export { PhotoWindow } from './faces/PhotoWindow';
export { holdsNumber } from './holdsNumber';
export { InfoPage, RowCard, useNoticeChoices } from './infoParts';
export { PeoplePicker } from './PeoplePicker';
export { usePartnerInfo } from './partnerInfo';
export { onlineHidden, setOnlineHidden } from './presence/presence';
export { DISAPPEAR_CHOICES, usePrivacyExtra } from './privacyExtras';
export { usePeople } from './usePeople';
