/** The device's small settings and lists as named texts; reads are at once, so screens may read while they draw. */
import { appState } from '@/platform/appState';
import { secureItems } from '@/platform/secureItems';
import { createHookList } from './hookList';
import { longValues } from './longValues';
import { createPrefStore } from './prefStore';

const store = createPrefStore({ items: secureItems, longValues });

/** An empty text that was written is a value like any other and wins over the fallback. */
export const readPref = store.read;
export const writePref = store.write;
export const removePref = store.remove;
export const writePrefInOrder = store.writeInOrder;
/** Writes now what waits to be written. */
export const flushPrefs = store.flush;

/** Stores that keep a preference in memory sign up here to read it again after a chat backup was restored. */
export const onPrefsRestored = createHookList();

appState.onAppPhase((phase) => {
  if (phase !== 'active') flushPrefs();
});
