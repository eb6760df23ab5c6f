import { lazyViews } from '@/foundation/ui/lazyViews';

export const securityView = lazyViews(() => import('./ui'));
