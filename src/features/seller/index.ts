import { lazyViews } from '@/foundation/ui/lazyViews';

export const sellerView = lazyViews(() => import('./ui'));
