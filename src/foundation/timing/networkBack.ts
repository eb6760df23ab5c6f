/** Emits when the network has come back, so that failed requests can be retried. */

import { network } from '@/platform/network';
import { createListeners } from '../stores/listeners';

/** Emits a second time after this delay. The first requests often still fail, because DNS works only a moment later. */
const SECOND_EMIT_MS = 5000;

const listeners = createListeners<[]>();

network.onNetwork((online) => {
  if (!online) return;
  listeners.emit();
  setTimeout(() => network.isOnline() && listeners.emit(), SECOND_EMIT_MS);
});

export const onNetworkBack = listeners.add;
