import { lazyViews } from '@/foundation/ui/lazyViews';

export const settingsView = lazyViews(() => import('./ui'), { ahead: true });
