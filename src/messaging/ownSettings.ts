/**
 * The user's own profile row, as every screen shows and changes it. A copy on the device lets screens show it at once after
 * a restart; it leaves with the account.
 */
import { useCallback, useEffect } from 'react';
import { activeUid, onActiveUid } from '@/foundation/stores/account';
import { createStore } from '@/foundation/stores/store';
import { keyValue } from '@/platform/keyValue';
import { useSession } from '@/session/SessionProvider';
import { type MySettings, mySettings, updateMySettings } from './chatService';

type Patch = Partial<MySettings>;

const KEY = 'ruzuvavi.mySettings';

/** As the backend has it. */
let accepted: MySettings | null = null;
/** On their way there, and shown already. */
let patches: readonly Patch[] = [];
const row = createStore<MySettings | null>(null);

/** Rises when the account leaves, so that late answers about it are dropped. */
let generation = 0;
/** Rises with each accepted change: a row that was asked for earlier may lack it. */
let edition = 0;

function show(): void {
  const shown = accepted && Object.assign({}, accepted, ...patches);
  row.set(shown);
  const kept = shown ? keyValue.setItem(KEY, JSON.stringify(shown)) : keyValue.removeItem(KEY);
  kept.catch(() => {});
}

export function forgetMySettings(): void {
  generation += 1;
  accepted = null;
  patches = [];
  show();
}

keyValue
  .getItem(KEY)
  .then((text) => {
    if (!text || accepted || generation) return;
    accepted = JSON.parse(text);
    show();
  })
  .catch(() => {});

let owner = activeUid();
onActiveUid((uid) => {
  // At the start an account comes in whose row is stored; from then on another account means another row.
  if (owner || !uid) forgetMySettings();
  owner = uid;
});

async function load(): Promise<void> {
  const [startedIn, had] = [generation, edition];
  const answer = await mySettings().catch(() => null);
  if (!answer || generation !== startedIn) return;
  if (edition !== had) return load();
  accepted = answer;
  show();
}

let last: Promise<unknown> = Promise.resolve();

/** One after the other, so that the last choice is also the last to arrive. */
function change(uid: string, patch: Patch): Promise<boolean> {
  const startedIn = generation;
  patches = [...patches, patch];
  show();
  const done = last.then(async () => {
    if (generation !== startedIn) return false;
    const isAccepted = await updateMySettings(uid, patch).then(
      () => true,
      () => false,
    );
    if (generation !== startedIn) return isAccepted;
    patches = patches.filter((other) => other !== patch);
    if (isAccepted) {
      edition += 1;
      if (accepted) accepted = { ...accepted, ...patch };
      else await load();
    }
    show();
    return isAccepted;
  });
  last = done;
  return done;
}

export function useMySettings() {
  const { user } = useSession();
  const uid = user?.id;
  const reload = useCallback(async () => {
    if (uid) await load();
  }, [uid]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new name comes with a new row.
  useEffect(() => {
    reload();
  }, [reload, user]);
  return {
    settings: row.use(),
    reload,
    /** Shown at once; false when the backend refused it, and then it is as it was. */
    update: useCallback(async (patch: Patch) => !!uid && change(uid, patch), [uid]),
  };
}
