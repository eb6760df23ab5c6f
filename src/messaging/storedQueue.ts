/**
 * A persistent queue of pending work. It survives a killed app, storage that is temporarily unreadable, and damaged
 * data. In a browser each tab has a queue of its own, and takes over those of closed tabs.
 */
import { logFailure } from '@/foundation/errors';
import { claims } from '@/platform/claims';
import { keyValue } from '@/platform/keyValue';

const FIRST_PAUSE_MS = 250;
const LONGEST_PAUSE_MS = 8000;
/** A browser may need this long to notice that a tab was closed. */
const CLOSING_MS = 1000;
/** How long the app waits for unreadable storage before it continues without the stored items. */
const PATIENCE_MS = 5000;

interface StoredQueue {
  /**
   * Resolves when the stored items are loaded. While the storage is unreadable, it resolves after a timeout, and the
   * items follow later.
   */
  ready(): Promise<void>;
  /** Stores the current items. Also resolves when that fails; it is then retried in the background. */
  save(): Promise<void>;
  /**
   * Like `save`, for a new item that the screen already shows as accepted. In a browser, it is stored by the time the
   * call returns, even if the queue isn't ready yet.
   */
  saveNew(): Promise<void>;
  /** Takes over items that closed tabs left behind. Returns whether there were any. */
  adopt(): Promise<boolean>;
  /** Whether there are items that this queue doesn't know: in other tabs, or in damaged data. */
  hasUnknown(): Promise<boolean>;
}

interface Held<T> {
  items(): readonly T[];
  /** Adds stored items that aren't in memory yet. */
  take(found: T[]): void;
}

const sleep = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms));

export function createStoredQueue<T>(name: string, { items, take }: Held<T>): StoredQueue {
  /** Storage key of this tab's queue. Unset until its stored items are read; nothing is written before. */
  let own: string | undefined;
  let ready: Promise<void> | undefined;
  let isUnsaved = false;
  let nextSave: Promise<void> | undefined;
  let retry: ReturnType<typeof setTimeout> | undefined;

  /** Runs writes one after the other, so that an older list never replaces a newer one. */
  let last: Promise<unknown> = Promise.resolve();
  function runInOrder<R>(work: () => Promise<R>): Promise<R> {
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
    // Damaged data is moved to another key, in case it can be recovered.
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
    // The items are copied before they are removed, so that a crash doesn't lose them. They are processed only after
    // that, so that nothing is sent twice.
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
        if (isLeft && (await runInOrder(() => takeOver(key)))) found = true;
      }
    } catch (error) {
      logFailure('Taking over what other tabs left', error);
    }
    return found;
  }

  function save(): Promise<void> {
    isUnsaved = true;
    if (!own) return Promise.resolve();
    // Calls that come while a write is waiting share that write.
    nextSave ??= runInOrder(() => {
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
