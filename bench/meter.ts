/** A proxy that counts all bytes between a phone and the backend, in both directions. */
import { type AddressInfo, connect, createServer, type Socket } from 'node:net';

export interface Meter {
  url: string;
  /** Traffic since the previous call. */
  kilobytes(): number;
  close(): void;
}

export async function startMeter(backend: string): Promise<Meter> {
  const { hostname, port } = new URL(backend);
  const sockets = new Set<Socket>();
  let bytes = 0;
  const server = createServer((near) => {
    const far = connect(Number(port), hostname);
    for (const [from, to] of [
      [near, far],
      [far, near],
    ] as const) {
      sockets.add(from);
      from.on('data', (data) => {
        bytes += data.length;
      });
      from.on('error', () => to.destroy()).on('close', () => sockets.delete(from));
      from.pipe(to);
    }
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    kilobytes() {
      const since = bytes / 1000;
      bytes = 0;
      return since;
    },
    close() {
      for (const socket of sockets) socket.destroy();
      server.close();
    },
  };
}
