/** Slow networks need several seconds. */
const OPENS_WITHIN_MS = 15_000;

/**
 * A socket that gives up if a silent network doesn't let it open. Browsers open only one at a time to each server, so it would
 * keep the live feed and calls from connecting for minutes after the network has recovered.
 */
function openSocket(address: string | URL, protocols?: string | string[]): WebSocket {
  const socket = new WebSocket(address, protocols);
  const timer = setTimeout(() => socket.close(), OPENS_WITHIN_MS);
  for (const event of ['open', 'close']) socket.addEventListener(event, () => clearTimeout(timer));
  return socket;
}

/** For the client, which calls `new` on it. */
export const LiveSocket = openSocket as unknown as typeof WebSocket;
