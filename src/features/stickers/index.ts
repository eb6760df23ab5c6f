import { lazyViews } from '@/foundation/ui/lazyViews';

export const loadUi = () => import('./ui');
/** Loads in advance, because the tray must open as soon as its button is pressed. */
export const stickersView = lazyViews(loadUi, { ahead: true });
