/** Draws the app's alerts one at a time. Mounted once, above everything else. */
import { useEffect, useState } from 'react';
import { attachAlertHost, type QueuedAlert } from '@/foundation/alerts';

/** `isHeld`: the app is locked, and what waits stays unseen until it is opened. */
export function WebAlertHost({ isHeld = false }: { isHeld?: boolean }) {
  const [queue, setQueue] = useState<readonly QueuedAlert[]>([]);
  useEffect(() => attachAlertHost((...alerts) => setQueue((old) => [...old, ...alerts])), []);

  const alert = queue[0];
  if (!alert || isHeld) return null;

  const close = (action?: () => void) => {
    setQueue((old) => old.filter((one) => one !== alert));
    // Not before the dialog is gone: the action may raise the next alert or open a window of its own.
    if (action) setTimeout(() => action(), 0);
  };
  // Its animations load with the first alert.
  const { AlertDialog } = require('./AlertDialog') as typeof import('./AlertDialog');
  // A window of its own for each alert: it takes the keyboard's focus anew.
  return <AlertDialog key={alert.id} alert={alert} close={close} />;
}
