export { InviteScreen } from './InviteScreen';
export { NearbyPrivacyCard } from './NearbyPrivacyCard';
export { NearbyScreen } from './NearbyScreen';
