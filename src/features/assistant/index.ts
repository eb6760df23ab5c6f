import { lazyViews } from '@/foundation/ui/lazyViews';

export const loadUi = () => import('./ui');
export const assistantView = lazyViews(loadUi);
