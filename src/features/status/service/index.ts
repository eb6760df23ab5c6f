/** Functions for the status screens: posting and reading statuses, and choosing who sees them. */
export { chatPartners, groupAudience, NobodyChosenError, personalAudience } from './audience';
export { byPerson, mutedStatuses, setStatusMuted } from './grouping';
export { type StatusInteraction, setStatusInteraction, statusInteraction } from './interaction';
export { STATUS_BGS, STATUS_FONTS, statusFont } from './looks';
export { deleteStatus, pinStatus, postStatus } from './posting';
export {
  knownStatusPrivacy,
  PRIVACY_MODES,
  type PrivacyMode,
  type StatusPrivacy,
  setStatusPrivacy,
  statusPrivacy,
  syncStatusPrivacy,
} from './privacy';
export { extOf, statusFeed, statusMedia, statusMoments, statusViewers, takeFeed, viewStatus } from './reading';
export { isForever, mayFriends, mayOutside, mayReply, mayRepost, mayShare } from './rules';
export type { StatusContent, StatusItem, StatusMedium, StatusPerson, StatusView } from './types';
