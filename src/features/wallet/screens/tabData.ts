/**
 * What the wallet shows of the backend. A copy on the device brings it back at once, also without a network; it leaves with
 * the account.
 */
import { useEffect } from 'react';
import { activeUid, onActiveUid } from '@/foundation/stores/account';
import { createStore } from '@/foundation/stores/store';
import { keyValue } from '@/platform/keyValue';
import type { Wallet } from '../account';
import type { PastPayment } from '../history';
import type { MiniApp } from '../miniApps';

interface TabData {
  /** Null: none was set up yet. */
  wallet?: Wallet | null;
  payments?: readonly PastPayment[];
  apps?: readonly MiniApp[];
  /** The user's own, by which anybody can pay them. */
  payCode?: string;
}

const KEY = 'ruzuvavi.wallet';
const tabData = createStore<TabData>({});

onActiveUid((uid) => {
  tabData.set({});
  if (!uid) keyValue.removeItem(KEY).catch(() => {});
});

async function recall(): Promise<void> {
  const uid = activeUid();
  const { owner, ...kept } = JSON.parse((await keyValue.getItem(KEY)) ?? '{}');
  // Whatever was loaded meanwhile is newer.
  if (uid && owner === uid && activeUid() === uid) tabData.set((news) => ({ ...kept, ...news }));
}

export function useTabData(): TabData {
  useEffect(() => {
    recall().catch(() => {});
  }, []);
  return tabData.use();
}

/** Asks for one part of it and keeps the answer. Rejects without one; the part then stays as it was. */
export const loaderOf =
  <Part extends keyof TabData>(part: Part, ask: () => Promise<TabData[Part]>) =>
  async (): Promise<void> => {
    const owner = activeUid();
    const news = await ask();
    if (activeUid() !== owner) return;
    tabData.set((old) => ({ ...old, [part]: news }));
    keyValue.setItem(KEY, JSON.stringify({ owner, ...tabData.get() })).catch(() => {});
  };
