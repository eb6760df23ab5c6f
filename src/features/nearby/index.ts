import { lazyViews } from '@/foundation/ui/lazyViews';

export const nearbyView = lazyViews(() => import('./ui'));
