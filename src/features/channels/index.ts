import { lazyViews } from '@/foundation/ui/lazyViews';

export const channelsView = lazyViews(() => import('./ui'));
