/**
 * A list of things still to be done that must not get lost: it outlives a killed app, a store that cannot be read for a
 * while, a text that is no list, and the tabs of a browser, each of which keeps a list of its own.
 */
import { logFailure } from '@/foundation/errors';
import { claims } from '@/platform/claims';
import { keyValue } from '@/platform/keyValue';

const FIRST_PAUSE_MS = 250;
const LONGEST_PAUSE_MS = 8000;
/** A browser may take so long to notice that a tab is closed. */
const CLOSING_MS = 1000;
/** How long the app waits for unreadable storage before it continues without the stored items. */
const PATIENCE_MS = 5000;

interface StoredQueue {
  /** Resolves when the stored items are loaded. If the storage can't be read, it resolves without them and they follow later. */
  ready(): Promise<void>;
  /** Ends when the list, as it is now or newer, was written or could not be; then it is tried again by itself. */
  save(): Promise<void>;
  /**
   * The same for something new that the screen already shows as taken: in a browser it is stored when the call returns, also
   * while the list still waits for the store.
   */
  saveNew(): Promise<void>;
  /** Takes over items that closed tabs left behind. Returns whether there were any. */
  adopt(): Promise<boolean>;
  /** Whether there are items that nobody here knows: in other tabs, or in a text that could not be understood. */
  hasUnknown(): Promise<boolean>;
}

interface Held<T> {
  items(): readonly T[];
  /** Adds what lay in the store, as far as it is not held already. */
  take(found: T[]): void;
}

const sleep = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms));

export function createStoredQueue<T>(name: string, { items, take }: Held<T>): StoredQueue {
  /** Where this copy of the app keeps its list. Nothing is written before it was read. */
  let own: string | undefined;
  let ready: Promise<void> | undefined;
  let isUnsaved = false;
  let nextSave: Promise<void> | undefined;
  let retry: ReturnType<typeof setTimeout> | undefined;

  /** Writes follow one another, so an older list never replaces a newer one. */
  let last: Promise<unknown> = Promise.resolve();
  function inTurn<R>(work: () => Promise<R>): Promise<R> {
    const run = last.then(work);
    last = run.catch(() => {});
    return run;
  }

  async function read(key: string): Promise<T[]> {
    const text = await keyValue.getItem(key);
    if (text === null) return [];
    try {
      const list: unknown = JSON.parse(text);
      if (Array.isArray(list)) return list;
    } catch {}
    // Somebody may still make sense of it.
    await keyValue.setItem(`${name}.unreadable.${Date.now()}`, text);
    await keyValue.removeItem(key);
    return [];
  }

  const write = (list: readonly T[]) =>
    list.length ? keyValue.setItem(own!, JSON.stringify(list)) : keyValue.removeItem(own!);

  async function open() {
    let key = name;
    for (let count = 2; !(await claims.claim(key)); count++) key = `${name}.${count}`;
    take(await read(key));
    own = key;
  }

  async function start() {
    for (let pause = FIRST_PAUSE_MS; !own; pause = Math.min(2 * pause, LONGEST_PAUSE_MS)) {
      try {
        await open();
      } catch (error) {
        logFailure('Reading what is still to be sent', error);
        await sleep(pause);
      }
    }
    await adopt(0);
    if (isUnsaved) await save();
  }

  const keysOfOthers = async () =>
    (await keyValue.getAllKeys()).filter((key) => key !== own && (key === name || key.startsWith(`${name}.`)));

  async function takeOver(key: string): Promise<boolean> {
    const left = await read(key);
    if (!left.length) return false;
    // For a moment they lie in both places rather than in none, and nothing is done with them until they lie in one.
    await write([...items(), ...left]);
    await keyValue.removeItem(key);
    take(left);
    return true;
  }

  async function adopt(patience = CLOSING_MS): Promise<boolean> {
    if (!own) return false;
    let found = false;
    try {
      for (const key of await keysOfOthers()) {
        const isLeft = !key.includes('.unreadable.') && (await claims.claim(key, patience));
        if (isLeft && (await inTurn(() => takeOver(key)))) found = true;
      }
    } catch (error) {
      logFailure('Taking over what other tabs left', error);
    }
    return found;
  }

  function save(): Promise<void> {
    isUnsaved = true;
    if (!own) return Promise.resolve();
    // Whoever asks while a write waits for its turn is served by that one.
    nextSave ??= inTurn(() => {
      nextSave = undefined;
      isUnsaved = false;
      return write(items());
    }).catch((error) => {
      logFailure('Storing what is still to be sent', error);
      isUnsaved = true;
      clearTimeout(retry);
      retry = setTimeout(save, LONGEST_PAUSE_MS);
    });
    return nextSave;
  }

  function saveNew(): Promise<void> {
    // Until this tab has a key of its own, the items are stored where every tab finds them.
    keyValue.setItemNow?.(own ?? `${name}.${crypto.randomUUID()}`, JSON.stringify(items()));
    return save();
  }

  return {
    ready() {
      ready ??= Promise.race([start(), sleep(PATIENCE_MS)]);
      return ready;
    },
    save,
    saveNew,
    adopt: () => adopt(),
    hasUnknown: async () => !own || (await keysOfOthers()).length > 0,
  };
}
