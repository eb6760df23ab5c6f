import { gcm } from '@noble/ciphers/aes.js';
import { createTable } from './browserTable';
import type { SecureItems } from './types';

/**
 * Items are stored in IndexedDB, encrypted with one key. That key is stored there too, encrypted with a key that the
 * browser never exports, so a copy of the stored data can't be decrypted.
 * While the page is open, all items are in memory. Reads are synchronous, and so is the encryption of a write,
 * because the write must have started before a closing page is gone.
 */
interface SealedKey {
  lock: CryptoKey;
  nonce: Bytes;
  sealed: ArrayBuffer;
}
type Bytes = Uint8Array<ArrayBuffer>;

const NONCE = 12;
const persistent = typeof indexedDB !== 'undefined';
/** The nonce and ciphertext of each item. */
const rows = createTable<Bytes>('items', 'strict');
const encoder = new TextEncoder();
const decoder = new TextDecoder('utf-8', { ignoreBOM: true });

const values = new Map<string, string>();
const unreadable = new Set<string>();
/**
 * Number of each item's latest change, by this tab or another. Reads that started for an older change are discarded.
 */
const latestChanges = new Map<string, number>();
let changeCount = 0;
function newChange(name: string): number {
  latestChanges.set(name, ++changeCount);
  return changeCount;
}

/** Undefined until every item is in memory. */
let itemsKey: Bytes | undefined = persistent ? undefined : crypto.getRandomValues(new Uint8Array(32));
let opening: Promise<void> | undefined;
let otherTabs: BroadcastChannel | undefined;
const listeners = new Set<(names: readonly string[]) => void>();

async function readKey(): Promise<Bytes> {
  const table = createTable<SealedKey>('keys', 'strict');
  let [stored] = await table.get(['items']);
  if (!stored) {
    const lock = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt']);
    const nonce = crypto.getRandomValues(new Uint8Array(NONCE));
    const fresh = crypto.getRandomValues(new Uint8Array(32));
    const sealed = await crypto.subtle.encrypt({ name: 'AES-GCM', iv: nonce }, lock, fresh);
    stored = await table.getOrAdd('items', { lock, nonce, sealed });
  }
  return new Uint8Array(await crypto.subtle.decrypt({ name: 'AES-GCM', iv: stored.nonce }, stored.lock, stored.sealed));
}

async function open() {
  // The empty read opens the database in the meantime. The items are read only after this tab listens to other tabs.
  const [rawKey] = await Promise.all([readKey(), rows.get([])]);
  const key = await crypto.subtle.importKey('raw', rawKey, 'AES-GCM', false, ['decrypt']);

  async function applyRow(name: string, change: number, row: Bytes | undefined) {
    let plain: ArrayBuffer | null | undefined;
    if (row) {
      const how = { name: 'AES-GCM', iv: row.subarray(0, NONCE), additionalData: encoder.encode(name) };
      plain = await crypto.subtle.decrypt(how, key, row.subarray(NONCE)).catch(() => null);
    }
    if (latestChanges.get(name) !== change) return;
    unreadable.delete(name);
    values.delete(name);
    if (plain) values.set(name, decoder.decode(plain));
    else if (row) unreadable.add(name);
  }

  otherTabs ??= new BroadcastChannel('ruzuvavi.items');
  otherTabs.onmessage = async ({ data: names }: MessageEvent<string[]>) => {
    const changes = names.map(newChange);
    for (const name of names) unsaved.delete(name);
    const found = await rows.get(names);
    await Promise.all(names.map((name, i) => applyRow(name, changes[i]!, found[i])));
    for (const listener of listeners) listener(names);
  };
  latestChanges.clear();
  const stored = [...(await rows.all())].filter(([name]) => !latestChanges.has(name));
  await Promise.all(stored.map(([name, row]) => applyRow(name, newChange(name), row)));
  itemsKey = rawKey;
}

function seal(key: Bytes, name: string, value: string): Bytes {
  const nonce = crypto.getRandomValues(new Uint8Array(NONCE));
  const sealed = gcm(key, nonce, encoder.encode(name)).encrypt(encoder.encode(value));
  const row = new Uint8Array(NONCE + sealed.length);
  row.set(nonce);
  row.set(sealed, NONCE);
  return row;
}

const unsaved = new Map<string, Bytes | undefined>();
let saving: Promise<void> | undefined;

/** Batches changes into one write, because a closing page completes only one. */
function save(): Promise<void> {
  saving ??= Promise.resolve().then(async () => {
    const changes = [...unsaved];
    const numbers = changes.map(([name]) => latestChanges.get(name));
    unsaved.clear();
    saving = undefined;
    try {
      await rows.write(changes);
    } catch (error) {
      console.warn('Items could not be stored:', (error as Error).name);
      // The next write includes the failed changes, because later ones may depend on them.
      for (const [i, [name, row]] of changes.entries())
        if (latestChanges.get(name) === numbers[i]) unsaved.set(name, row);
      throw error;
    }
    otherTabs?.postMessage(changes.map(([name]) => name));
  });
  return saving;
}

function change(name: string, value: string | undefined): Promise<void> {
  if (!itemsKey) throw new Error('The stored items are not open');
  unsaved.set(name, value === undefined ? undefined : seal(itemsKey, name, value));
  newChange(name);
  unreadable.delete(name);
  if (value === undefined) values.delete(name);
  else values.set(name, value);
  return save();
}

export const secureItems: SecureItems = {
  isPrivate: false,
  open() {
    if (!persistent) return Promise.resolve();
    opening ??= open().catch((error) => {
      opening = undefined;
      throw error;
    });
    return opening;
  },
  get(name) {
    if (!itemsKey || unreadable.has(name)) throw new Error('The stored item cannot be read');
    return values.get(name) ?? null;
  },
  set(name, value) {
    change(name, value).catch(() => {});
  },
  remove(name) {
    change(name, undefined).catch(() => {});
  },
  keep: async (name, value) => change(name, value),
  onOtherTabs: (listener) => void listeners.add(listener),
};
