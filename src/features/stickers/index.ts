import { lazyViews } from '@/foundation/ui/lazyViews';

export const loadUi = () => import('./ui');
/** The tray must be there as soon as its button is pressed. */
export const stickersView = lazyViews(loadUi, { ahead: true });
