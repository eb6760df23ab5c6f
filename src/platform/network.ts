import { addNetworkStateListener, getNetworkStateAsync, type NetworkState, NetworkStateType } from 'expo-network';
import type { Network } from './types';

const listeners = new Set<(online: boolean, wifi: boolean) => void>();
// Until the system answers, the app counts as online but not on Wi-Fi, so that no large file uses mobile data.
let known = false;
let online = true;
let wifi = false;

function applyState(state: NetworkState) {
  // A Wi-Fi without internet counts as offline. Until the system has tested the connection, it counts as online.
  const nextOnline = (state.isConnected ?? true) && state.isInternetReachable !== false;
  const nextWifi = state.type === NetworkStateType.WIFI || state.type === NetworkStateType.ETHERNET;
  if (known && nextOnline === online && nextWifi === wifi) return;
  known = true;
  online = nextOnline;
  wifi = nextWifi;
  for (const listener of [...listeners]) listener(online, wifi);
}

addNetworkStateListener(applyState);
getNetworkStateAsync().then(applyState, () => {});

export const network: Network = {
  isKnown: () => known,
  isOnline: () => online,
  isWifi: () => wifi,
  onNetwork(listener) {
    const own = (nowOnline: boolean, nowWifi: boolean) => listener(nowOnline, nowWifi);
    listeners.add(own);
    return () => listeners.delete(own);
  },
};
