import { lazyViews } from '@/foundation/ui/lazyViews';

export const settingsView = lazyViews(() => import('./ui'), { ahead: true });
/** A separate bundle: the documents are long, and people also read them before signing in. */
export const legalView = lazyViews(() => import('./legal/ui'));
export { isQuietAt } from './quietHours';
