import type { Network } from './types';

/** Only some browsers report the connection type. Without it, the connection counts as unmetered, like a computer's. */
interface Connection extends EventTarget {
  type?: string;
}

const listeners = new Set<(online: boolean, wifi: boolean) => void>();
const connection = (navigator as { connection?: Connection }).connection;
const isLocalBackend = /^((\w+\.)?localhost|127\.|\[::1\])/.test(location.hostname);

let online = navigator.onLine || isLocalBackend;
let wifi = online && connection?.type !== 'cellular';

async function updateState() {
  // Without any network the browser reports offline, although a backend on the same computer still answers.
  const reached =
    !navigator.onLine &&
    isLocalBackend &&
    (await fetch('/', { method: 'HEAD', cache: 'no-store' }).then(
      () => true,
      () => false,
    ));
  const nowOnline = navigator.onLine || reached;
  const nowWifi = nowOnline && connection?.type !== 'cellular';
  if (nowOnline === online && nowWifi === wifi) return;
  online = nowOnline;
  wifi = nowWifi;
  for (const listener of [...listeners]) listener(online, wifi);
}

window.addEventListener('online', updateState);
window.addEventListener('offline', updateState);
connection?.addEventListener('change', updateState);
if (!navigator.onLine) updateState();

export const network: Network = {
  isKnown: () => true,
  isOnline: () => online,
  isWifi: () => wifi,
  onNetwork(listener) {
    const own = (nowOnline: boolean, nowWifi: boolean) => listener(nowOnline, nowWifi);
    listeners.add(own);
    return () => listeners.delete(own);
  },
};
