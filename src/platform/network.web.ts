import type { Network } from './types';

/** Only some browsers tell the kind of connection; a computer's is taken for one that costs nothing by the megabyte. */
interface Connection extends EventTarget {
  type?: string;
}

const listeners = new Set<(online: boolean, wifi: boolean) => void>();
const connection = (navigator as { connection?: Connection }).connection;
const besideBackend = /^((\w+\.)?localhost|127\.|\[::1\])/.test(location.hostname);

let online = navigator.onLine || besideBackend;
let wifi = online && connection?.type !== 'cellular';

async function look() {
  // Without any network the browser calls itself offline, though a backend on the same computer still answers.
  const reached =
    !navigator.onLine &&
    besideBackend &&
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

window.addEventListener('online', look);
window.addEventListener('offline', look);
connection?.addEventListener('change', look);
if (!navigator.onLine) look();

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
