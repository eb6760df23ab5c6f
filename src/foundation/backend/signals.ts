/** State and events of the backend client, for the rest of the app. */
import { createListeners } from '../stores/listeners';
import { createStore } from '../stores/store';

/**
 * Whether the live connection responds. A dead one looks open for a while but delivers no events.
 * While this is false, request the data instead.
 */
export const liveAnswers = createStore(true);

/** Emits when the backend refuses a request as signed out. The session may have been ended on another device. */
export const onUnauthorized = createListeners<[]>();
