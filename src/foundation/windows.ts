import { createStore } from './store';

/**
 * True while a call runs on a locked app. Sheets, viewers and other windows of their own would stand above the call and show
 * what the lock hides, so they draw nothing then.
 */
export const windowsHidden = createStore(false);
