import { lazyViews } from '@/foundation/ui/lazyViews';

export const captureView = lazyViews(() => import('./ui'), { ahead: true });
