/** What the client of the backend tells the rest of the app. */
import { createListeners } from '../stores/listeners';
import { createStore } from '../stores/store';

/**
 * Whether the live connection answers. A dead one looks open for a while, and what it should tell is told to nobody: ask for
 * it then.
 */
export const liveAnswers = createStore(true);

/** Told when the backend refuses a request for want of a sign-in: the session may have been ended on another device. */
export const onRefusal = createListeners<[]>();
