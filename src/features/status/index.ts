import { lazyViews } from '@/foundation/ui/lazyViews';

export const statusView = lazyViews(() => import('./ui'), { ahead: true });
