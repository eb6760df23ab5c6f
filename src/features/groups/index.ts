import { lazyViews } from '@/foundation/ui/lazyViews';

export const groupsView = lazyViews(() => import('./ui'));
