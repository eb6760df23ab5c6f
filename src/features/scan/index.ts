import { lazyViews } from '@/foundation/ui/lazyViews';

export const scanView = lazyViews(() => import('./ui'));
