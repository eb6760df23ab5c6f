/**
 * A proxy that simulates a bad network between the app and its backend: slow, with lost requests and broken
 * connections.
 */
import { createServer, request as forward, type IncomingMessage, type ServerResponse } from 'node:http';
import { type AddressInfo, connect, type Socket } from 'node:net';
import { pipeline } from 'node:stream';

export interface NetworkFaults {
  /** Total delay in ms, half of it in each direction. */
  delay: number;
  /** One of this many requests is lost: alternately before it reaches the backend, and on the way back. */
  losesOneOf: number;
  /** Interval in ms at which all open sockets break. */
  breaksEvery: number;
}

/** For tests that only set traps, see `World.setTrap`. */
export const NO_FAULTS: NetworkFaults = { delay: 0, losesOneOf: Number.POSITIVE_INFINITY, breaksEvery: 2 ** 30 };

/**
 * What some requests meet: a captive portal, which answers with 200 and a page of its own, or a connection that stays
 * open without an answer, or falls silent in the middle of one.
 */
export interface Trap {
  answer: 'page' | 'none' | 'half';
  /** Only requests with such an address. Defaults to all, including those for the app's own files. */
  only?: RegExp;
  /** How many requests. Defaults to all until the trap is removed. */
  times?: number;
}

interface BadNetwork {
  url: string;
  trap?: Trap;
  /** Current address of the backend. Requests fail while it is undefined. */
  backend?: string;
  /** Number of lost requests so far. */
  lost: number;
  close(): void;
}

/** Only backend requests suffer. The app's own files are installed on a real phone. */
const isBackend = (path = '') => /^\/(rest|auth|storage|realtime|functions)\/v1\//.test(path);

const PORTAL = '<!DOCTYPE html><html><title>Hotel Wi-Fi</title><p>Please enter your room number.</p></html>';

const later = (delay: number) => new Promise<void>((resolve) => setTimeout(resolve, delay));

export async function startBadNetwork({ delay, losesOneOf, breaksEvery }: NetworkFaults): Promise<BadNetwork> {
  const sockets = new Set<Socket>();
  /** Whether the live feed gets nothing through either. */
  const isCutOff = () => !!network.trap && !network.trap.only;
  let asked = 0;

  /** What a request meets instead of the backend, if anything. */
  function trapFor({ url = '', method }: IncomingMessage): Trap['answer'] | undefined {
    const { trap } = network;
    if (!trap || method === 'OPTIONS' || trap.times === 0 || trap.only?.test(url) === false) return;
    if (trap.times) trap.times -= 1;
    return trap.answer;
  }

  async function pass(incoming: IncomingMessage, outgoing: ServerResponse) {
    const trap = trapFor(incoming);
    if (trap === 'page') outgoing.writeHead(200, { 'content-type': 'text/html; charset=utf-8' }).end(PORTAL);
    if (trap === 'page' || trap === 'none') return void incoming.resume();
    const suffers = isBackend(incoming.url) && incoming.method !== 'OPTIONS';
    const isLost = suffers && ++asked % losesOneOf === 0;
    const isHeard = !isLost || (asked / losesOneOf) % 2 === 0;
    if (isLost) network.lost += 1;
    if (suffers) await later(delay / 2);
    if (!network.backend || !isHeard) return outgoing.destroy();
    const { hostname, port } = new URL(network.backend);
    const { method, url, headers } = incoming;
    const onward = forward({ hostname, port, method, path: url, headers }, async (answer) => {
      if (suffers) await later(delay / 2);
      if (isLost) return outgoing.destroy();
      outgoing.writeHead(answer.statusCode!, answer.headers);
      if (trap === 'half')
        return void answer.once('data', (start) => outgoing.write(start.subarray(0, start.length / 2)));
      // Unlike `pipe`, this also ends a response that broke off during the delay.
      pipeline(answer, outgoing, () => {});
    });
    onward.on('error', () => outgoing.destroy());
    incoming.on('error', () => onward.destroy()).pipe(onward);
  }

  const server = createServer((incoming, outgoing) => void pass(incoming, outgoing));
  server.on('upgrade', (incoming, near: Socket, head: Buffer) => {
    near.on('error', () => near.destroy());
    sockets.add(near);
    near.on('close', () => sockets.delete(near));
    const trap = trapFor(incoming);
    if (trap === 'page') return near.destroy();
    if (trap) return;
    if (!network.backend) return near.destroy();
    const { hostname, port } = new URL(network.backend);
    const far = connect(Number(port), hostname);
    const lines = [`${incoming.method} ${incoming.url} HTTP/1.1`];
    for (let i = 0; i < incoming.rawHeaders.length; i += 2) {
      lines.push(`${incoming.rawHeaders[i]}: ${incoming.rawHeaders[i + 1]}`);
    }
    far.write(`${lines.join('\r\n')}\r\n\r\n`);
    far.write(head);
    let isDead = false;
    const send = (data: Buffer, to: Socket) => {
      if (isCutOff()) isDead = true;
      // With a gap in its data, a connection can only end.
      else if (isDead) near.destroy();
      else if (to.writable) to.write(data);
    };
    // Timers with equal delays fire in order, so the data stays in order.
    const carry = (from: Socket, to: Socket) =>
      from
        .on('data', (data) => setTimeout(send, delay / 2, data, to))
        .on('error', () => to.destroy())
        .on('close', () => to.destroy());
    carry(near, far);
    carry(far, near);
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const storm = setInterval(() => {
    for (const socket of sockets) socket.destroy();
  }, breaksEvery);

  const network: BadNetwork = {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    lost: 0,
    close() {
      clearInterval(storm);
      for (const socket of sockets) socket.destroy();
      server.closeAllConnections();
      server.close();
    },
  };
  return network;
}
