import { lazyViews } from '@/foundation/ui/lazyViews';

export const loadUi = () => import('./ui');

export const captureView = lazyViews(loadUi, { ahead: true });
