export { GroupStatusPostScreen, TextStatusScreen, VoiceStatusScreen } from './posting';
export { StatusInteractionScreen } from './settings/StatusInteractionScreen';
export { StatusPrivacyScreen } from './settings/StatusPrivacyScreen';
export { DiscoverTab } from './tab/DiscoverTab';
export { ContactMoments } from './tab/MomentsRow';
export { StatusViewerScreen } from './viewer';
