import { lazyViews } from '@/foundation/ui/lazyViews';

export const tontineView = lazyViews(() => import('./ui'));
