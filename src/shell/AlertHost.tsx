/** Shows the app's alerts one at a time. Mounted once, above everything else. */
import { useEffect, useState } from 'react';
import { attachAlertHost, type QueuedAlert } from '@/foundation/alerts';

/** `isHeld`: the app is locked, so alerts stay hidden until it is unlocked. */
export function WebAlertHost({ isHeld = false }: { isHeld?: boolean }) {
  const [queue, setQueue] = useState<readonly QueuedAlert[]>([]);
  useEffect(() => attachAlertHost((...alerts) => setQueue((old) => [...old, ...alerts])), []);

  const alert = queue[0];
  if (!alert || isHeld) return null;

  const close = (action?: () => void) => {
    setQueue((old) => old.filter((one) => one !== alert));
    // Runs once the dialog is gone, because the action may show the next alert or open a window.
    if (action) setTimeout(() => action(), 0);
  };
  // Loads the dialog's animations with the first alert.
  const { AlertDialog } = require('./AlertDialog') as typeof import('./AlertDialog');
  // The key mounts a new window for each alert, so that it takes the keyboard focus.
  return <AlertDialog key={alert.id} alert={alert} close={close} />;
}
