import type { Server } from 'node:http';
import type { Socket } from 'node:net';

/** Timeout for the first byte of a connection, the same as in Node for HTTP headers. */
const PATIENCE = 60_000;

/**
 * Lets another protocol use the server's port too: connections whose first byte is below 6, which begins no HTTP, go to
 * `take`. Where one port is forwarded, nothing else reaches this machine.
 */
export function sharePort(server: Server, take: (socket: Socket) => void) {
  const [speakHttp] = server.listeners('connection') as ((socket: Socket) => void)[];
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
      else speakHttp!.call(server, socket);
      process.nextTick(() => socket.resume());
    };
    silent.add(socket);
    socket.on('end', end).on('error', end).on('close', forget).setTimeout(PATIENCE, end);
    socket.once('data', decide);
  });
  // Browsers open connections ahead, and a server that closes waits for all of them.
  const closeIdle = server.closeIdleConnections.bind(server);
  server.closeIdleConnections = () => {
    closeIdle();
    for (const socket of silent) socket.destroy();
  };
}
