/** A bad network between the app and its backend: slow, forgetful, and cut off now and then. */
import { createServer, request as forward, type IncomingMessage, type ServerResponse } from 'node:http';
import { type AddressInfo, connect, type Socket } from 'node:net';

export interface Bad {
  /** Each way, in ms. */
  delay: number;
  /** One request of so many is lost: half of them before the backend hears it, half on the way back. */
  losesOneOf: number;
  /** So often, in ms, all open sockets break. */
  breaksEvery: number;
}

export interface Weather {
  url: string;
  /** Where the backend listens now; nobody reaches it while there is none. */
  backend?: string;
  /** Requests that were lost so far. */
  lost: number;
  close(): void;
}

/** The app's own files lie on the phone. Only what asks the backend suffers. */
const isBackend = (path = '') => /^\/(rest|auth|storage|realtime|functions)\/v1\//.test(path);

const later = (delay: number) => new Promise<void>((resolve) => setTimeout(resolve, delay));

export async function startWeather({ delay, losesOneOf, breaksEvery }: Bad): Promise<Weather> {
  const sockets = new Set<Socket>();
  let asked = 0;

  async function pass(incoming: IncomingMessage, outgoing: ServerResponse) {
    const suffers = isBackend(incoming.url) && incoming.method !== 'OPTIONS';
    const isLost = suffers && ++asked % losesOneOf === 0;
    const isHeard = !isLost || (asked / losesOneOf) % 2 === 0;
    if (isLost) weather.lost += 1;
    if (suffers) await later(delay / 2);
    if (!weather.backend || !isHeard) return outgoing.destroy();
    const { hostname, port } = new URL(weather.backend);
    const { method, url, headers } = incoming;
    const onward = forward({ hostname, port, method, path: url, headers }, async (answer) => {
      if (suffers) await later(delay / 2);
      if (isLost) return outgoing.destroy();
      outgoing.writeHead(answer.statusCode!, answer.headers);
      answer.on('error', () => outgoing.destroy()).pipe(outgoing);
    });
    onward.on('error', () => outgoing.destroy());
    incoming.on('error', () => onward.destroy()).pipe(onward);
  }

  const server = createServer((incoming, outgoing) => void pass(incoming, outgoing));
  server.on('upgrade', (incoming, near: Socket, head: Buffer) => {
    if (!weather.backend) return near.destroy();
    const { hostname, port } = new URL(weather.backend);
    const far = connect(Number(port), hostname);
    const lines = [`${incoming.method} ${incoming.url} HTTP/1.1`];
    for (let i = 0; i < incoming.rawHeaders.length; i += 2) {
      lines.push(`${incoming.rawHeaders[i]}: ${incoming.rawHeaders[i + 1]}`);
    }
    far.write(`${lines.join('\r\n')}\r\n\r\n`);
    far.write(head);
    // Timers of one length end in the order in which they began.
    const carry = (from: Socket, to: Socket) =>
      from
        .on('data', (data) => setTimeout(() => to.writable && to.write(data), delay / 2))
        .on('error', () => to.destroy())
        .on('close', () => to.destroy());
    carry(near, far);
    carry(far, near);
    sockets.add(near);
    near.on('close', () => sockets.delete(near));
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const storm = setInterval(() => {
    for (const socket of sockets) socket.destroy();
  }, breaksEvery);

  const weather: Weather = {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    lost: 0,
    close() {
      clearInterval(storm);
      for (const socket of sockets) socket.destroy();
      server.closeAllConnections();
      server.close();
    },
  };
  return weather;
}
