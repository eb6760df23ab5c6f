/**
 * Owns the list of the account's sticker packs. The device stores one list, which only its owner can see, so that the
 * tray is full at once, even offline.
 */
import { supabase } from '@/foundation/backend/backend';
import { readPref, writePref } from '@/foundation/stores/prefs';
import { createStore } from '@/foundation/stores/store';
import { myRing } from '@/keys/ringStore';
import { onKeysReady, waitForKeys } from './keysReady';
import { type HeldPacks, type Packs, parseHeld, sortPacks } from './packRules';
import { NoKeysError, type StickerPack } from './types';

export const PACK_COLUMNS = 'id, name, kind, shared, share_lock, created_at';
export const STICKER_COLUMNS = 'id, pack, media_path, animated, emoji, pos, mime, size, key_lock, share_key';

const PREF = 'stickerPacks.v1';
const held = createStore<HeldPacks | null>(parseHeld(readPref(PREF, 'null')));
const NONE: Packs = [];

// Readers also depend on the keys, which the store does not track. A new object makes them read again.
onKeysReady(() => held.set((old) => old && { ...old }));

export function keyOwner(): string {
  const me = myRing()?.userId;
  if (!me) throw new NoKeysError();
  return me;
}

const visible = (list: HeldPacks | null): Packs => (list && list.u === myRing()?.userId ? list.packs : NONE);

/** Returns the same object until something changes. */
export const currentPacks = (): Packs => visible(held.get());
export const useStickerPacks = (): Packs => held.use(visible);
export const packById = (id: string): StickerPack | null => currentPacks().find((pack) => pack.id === id) ?? null;

function setPacks(owner: string, packs: Packs): void {
  const next = { u: owner, packs: sortPacks(packs) };
  held.set(next);
  writePref(PREF, JSON.stringify(next));
}

let changes = 0;

/** Changes the shown list. Does nothing if the account has changed in the meantime. */
export function patch(owner: string, change: (packs: Packs) => Packs): void {
  if (myRing()?.userId !== owner) return;
  changes += 1;
  setPacks(owner, change(currentPacks()));
}

/** The running writes. Loads wait for them, because until then the backend returns the old state. */
let writing: Promise<unknown> = Promise.resolve();
/** Runs writes one after another. */
export function inTurn<T>(write: () => Promise<T>): Promise<T> {
  const done = writing.then(write);
  writing = done.catch(() => {});
  return done;
}

let loading: { owner: string; packs: Promise<Packs> } | undefined;

/** Loads the list. Simultaneous calls share one request. */
export async function refreshPacks(): Promise<Packs> {
  const owner = keyOwner();
  if (loading?.owner === owner) return loading.packs;
  const mine = { owner, packs: load(owner) };
  loading = mine;
  try {
    return await mine.packs;
  } finally {
    if (loading === mine) loading = undefined;
  }
}

async function load(owner: string): Promise<Packs> {
  for (;;) {
    await writing;
    const known = changes;
    const { data } = await supabase
      .from('sticker_packs')
      .select(`${PACK_COLUMNS}, stickers(${STICKER_COLUMNS})`)
      .eq('owner', owner)
      .order('created_at')
      .throwOnError();
    if (myRing()?.userId !== owner) return currentPacks();
    // The response may lack a change made in the meantime, so the list is loaded again.
    if (known !== changes) continue;
    setPacks(owner, (data ?? []) as unknown as StickerPack[]);
    return currentPacks();
  }
}

/** Loads the packs for a screen, which may open before the encryption keys are ready. */
export const loadPacks = (): Promise<Packs> => waitForKeys().then(refreshPacks);
