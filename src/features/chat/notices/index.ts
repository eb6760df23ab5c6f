export {
  E2EFooter,
  E2ENotice,
  KeyChangedNotice,
  NewReadersNotice,
  NotEncryptedNotice,
  WaitingNotice,
} from './encryption';
export { MarketBanner } from './MarketBanner';
export { OfflineBanner } from './OfflineBanner';
export { mentionsOffAppPayment } from './offAppPayment';
export { PaySafetyBanner } from './PaySafetyBanner';
