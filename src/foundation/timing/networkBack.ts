/** Tells when the network has come back, for what failed meanwhile. */

import { network } from '@/platform/network';
import { createListeners } from '../stores/listeners';

/** The first requests often still fail, since the phone looks up names a moment later. */
const AGAIN_MS = 5000;

const listeners = createListeners<[]>();

network.onNetwork((online) => {
  if (!online) return;
  listeners.emit();
  setTimeout(() => network.isOnline() && listeners.emit(), AGAIN_MS);
});

export const onNetworkBack = listeners.add;
