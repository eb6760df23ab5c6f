import { DefaultReconnectPolicy, type ReconnectContext, type ReconnectPolicy } from 'livekit-client';

/** Retries for more than a minute, for example while the user drives through a tunnel. */
const RETRY_DELAYS = [0, 300, 1200, 2700, 4800, ...Array(12).fill(7000)];
/** Shorter than the client's own limits: after those it makes a request without any. */
const ATTEMPT_MS = 14_000;

/**
 * Without a network, attempts to reconnect fail at once. `onSilence` is called when one gets no answer: the client could wait
 * for it long after the network has recovered.
 */
export function reconnectPolicy(onSilence: () => void): ReconnectPolicy & { stop(): void } {
  const retries = new DefaultReconnectPolicy(RETRY_DELAYS);
  let timer: ReturnType<typeof setTimeout> | undefined;
  const stop = () => clearTimeout(timer);
  return {
    stop,
    nextRetryDelayInMs(context: ReconnectContext) {
      const delay = retries.nextRetryDelayInMs(context);
      stop();
      if (delay !== null) timer = setTimeout(onSilence, delay + ATTEMPT_MS);
      return delay;
    },
  };
}
