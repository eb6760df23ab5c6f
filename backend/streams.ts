import type { Server } from 'node:http';
import type { Socket } from 'node:net';

/** The same timeout as in Node for HTTP headers. */
const FIRST_BYTE_TIMEOUT_MS = 60_000;

/**
 * Shares the server's port with another protocol: connections whose first byte is below 6, which cannot be HTTP, go to
 * `take`. Behind port forwarding, often no other port is reachable.
 */
export function sharePort(server: Server, take: (socket: Socket) => void) {
  const [handleHttp] = server.listeners('connection') as ((socket: Socket) => void)[];
  const silent = new Set<Socket>();
  server.removeAllListeners('connection');
  server.on('connection', (socket: Socket) => {
    const end = () => socket.destroy();
    const forget = () => silent.delete(socket);
    const decide = (first: Buffer) => {
      socket.off('end', end).off('error', end).off('close', forget).setTimeout(0, end);
      forget();
      socket.pause();
      socket.unshift(first);
      if (first[0]! < 6) take(socket);
      else handleHttp!.call(server, socket);
      process.nextTick(() => socket.resume());
    };
    silent.add(socket);
    socket.on('end', end).on('error', end).on('close', forget).setTimeout(FIRST_BYTE_TIMEOUT_MS, end);
    socket.once('data', decide);
  });
  // Browsers open connections in advance. Without this, closing the server would wait for all of them.
  const closeIdle = server.closeIdleConnections.bind(server);
  server.closeIdleConnections = () => {
    closeIdle();
    for (const socket of silent) socket.destroy();
  };
}
