import { lazyViews } from '@/foundation/ui/lazyViews';

// Preloaded, because an incoming call must ring at once.
export const callsView = lazyViews(() => import('./ui'), { ahead: true });
export { inCall } from './activeCall';
export { callLowDataChosen, callPrefs, setCallPref } from './room/callPrefs';
export { speechTag } from './room/translation/languages';
