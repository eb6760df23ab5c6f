import { lazyViews } from '@/foundation/ui/lazyViews';

export const settingsView = lazyViews(() => import('./ui'), { ahead: true });
/** Apart, because the documents are long and also read before anybody has signed in. */
export const legalView = lazyViews(() => import('./legal/ui'));
export { isQuietAt } from './quietHours';
