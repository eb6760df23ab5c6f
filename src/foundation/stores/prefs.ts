/** The device's small settings and lists, as named texts. Reads are synchronous, so they may happen while rendering. */
import { appState } from '@/platform/appState';
import { secureItems } from '@/platform/secureItems';
import { createHookList } from './hookList';
import { longValues } from './longValues';
import { createPrefStore } from './prefStore';

const store = createPrefStore({ items: secureItems, longValues });
// Otherwise every tab would stash its own old lists when the account changes, over the newest ones.
secureItems.onOtherTabs?.(store.forget);

/** A stored empty text is a value like any other and wins over the fallback. */
export const readPref = store.read;
export const writePref = store.write;
export const removePref = store.remove;
export const writePrefInOrder = store.writeInOrder;
/** Writes all pending changes now. */
export const flushPrefs = store.flush;

/** Stores that cache a preference register here to read it again after a chat backup was restored. */
export const onPrefsRestored = createHookList();

appState.onAppPhase((phase) => {
  if (phase !== 'active') flushPrefs();
});
