/** A proxy that counts all bytes between a phone and the backend, in both directions. */
import { type AddressInfo, connect, createServer, type Socket } from 'node:net';

export interface Meter {
  url: string;
  /** Traffic since the previous call. */
  kilobytes(): number;
  /** Time in ms that each request takes longer. */
  delay: number;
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
        // Timers with equal delays fire in order, so the data stays in order.
        if (meter.delay) setTimeout(() => to.writable && to.write(data), meter.delay / 2);
        else to.write(data);
      });
      from.on('end', () => setTimeout(() => to.end(), meter.delay / 2));
      from.on('error', () => to.destroy()).on('close', () => sockets.delete(from));
    }
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const meter: Meter = {
    delay: 0,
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
  return meter;
}
