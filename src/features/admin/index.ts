import { lazyViews } from '@/foundation/ui/lazyViews';

export const adminView = lazyViews(() => import('./ui'));
