import { lazyViews } from '@/foundation/ui/lazyViews';

export const miniAppView = lazyViews(() => import('./ui'));
