import { createSocket, type Socket as UdpSocket } from 'node:dgram';
import { isIP, isIPv4, isIPv6, type Socket as TcpSocket } from 'node:net';
import { networkInterfaces } from 'node:os';
import { rtc } from './libraries.ts';
import type { Link, ReturnPath } from './link.ts';

export interface Candidate {
  transport: 'udp' | 'tcp';
  ip: string;
  port: number;
}

/** Bytes that may queue for a slow TCP connection before packets are dropped, because late audio is useless. */
const MAX_UNSENT = 256 * 1024;

/**
 * Receives media: on one UDP port for everybody, and over TCP connections that the HTTP server has accepted. Packets are
 * assigned to a client by their source address, once a connectivity check with the right password has come from there.
 */
export class Ports {
  private readonly checked = new Map<string, { link: Link; password: string }>();
  private readonly ways = new Map<string, Link>();
  private readonly streams = new Set<TcpSocket>();

  private constructor(private readonly udp: UdpSocket) {
    udp.on('error', (error) => console.error(`The port of the calls failed: ${error.message}`));
    udp.on('message', (data, { address, port }) => {
      const id = `${address}:${port}`;
      // Without a callback, an unreachable client would cause an error on the socket.
      this.hear(data, id, (answer) => udp.send(answer, port, address, () => {}));
    });
  }

  /** Opens the port with this number, or any free one if it is taken. */
  static async open(host: string, port: number): Promise<Ports> {
    // Browsers offer IPv4 on every network, and these two names also stand for IPv4.
    const address = { '::': '0.0.0.0', '::1': '127.0.0.1' }[host] ?? host;
    const bind = (number: number) =>
      new Promise<UdpSocket>((resolve, reject) => {
        const socket = createSocket({ type: isIPv6(address) ? 'udp6' : 'udp4', recvBufferSize: 1 << 20 });
        socket.once('error', (error) => {
          socket.close();
          reject(error);
        });
        socket.bind(number, address, () => {
          socket.removeAllListeners('error');
          resolve(socket);
        });
      });
    return new Ports(await bind(port).catch(() => bind(0)));
  }

  /** The addresses that a client can try. `seen` is the host name by which it reached this server. */
  candidates(seen: string | undefined): Candidate[] {
    const { address, port } = this.udp.address();
    const all = ['127.0.0.1'];
    for (const { address: own, internal } of Object.values(networkInterfaces()).flatMap((one) => one ?? [])) {
      if (!internal && isIPv4(own)) all.push(own);
    }
    const udp = (address === '0.0.0.0' ? all : [address]).map((ip) => ({ transport: 'udp' as const, ip, port }));
    // If only this one port is forwarded, for example out of a container, TCP works on the same address as the page.
    const [, name = '', number = '80'] = /^(.*?)(?::(\d+))?$/.exec(seen ?? '') ?? [];
    const ip = name === 'localhost' ? '127.0.0.1' : name;
    return isIP(ip) ? [...udp, { transport: 'tcp', ip, port: Number(number) }] : udp;
  }

  /** Answers connectivity checks with the link's newest credentials from now on. */
  watch(link: Link) {
    const { name, password } = link.credentials.at(-1)!;
    this.checked.set(name, { link, password });
  }

  forget(link: Link) {
    for (const { name } of link.credentials) this.checked.delete(name);
    for (const [id, owner] of this.ways) if (owner === link) this.ways.delete(id);
  }

  /** Handles a TCP connection whose first bytes were not HTTP. Each packet follows after its length. */
  accept(socket: TcpSocket) {
    const id = `tcp ${socket.remoteAddress}:${socket.remotePort}`;
    const send = (data: Buffer) => {
      if (socket.writableLength > MAX_UNSENT || !socket.writable) return;
      const length = Buffer.alloc(2);
      length.writeUInt16BE(data.length);
      socket.write(Buffer.concat([length, data]));
    };
    let rest: Buffer = Buffer.alloc(0);
    socket.setNoDelay(true);
    socket.on('data', (data: Buffer) => {
      rest = rest.length ? Buffer.concat([rest, data]) : data;
      while (rest.length >= 2 && rest.length >= 2 + rest.readUInt16BE()) {
        const end = 2 + rest.readUInt16BE();
        this.hear(rest.subarray(2, end), id, send);
        rest = rest.subarray(end);
      }
    });
    socket.on('error', () => socket.destroy());
    socket.on('close', () => {
      this.streams.delete(socket);
      this.ways.delete(id);
    });
    this.streams.add(socket);
  }

  close() {
    for (const socket of this.streams) socket.destroy();
    this.udp.close();
  }

  private hear(data: Buffer, id: string, send: ReturnPath['send']) {
    // Connectivity checks start with a byte from 0 to 3, all other packets with a higher one.
    if (data.length && data[0]! < 4) this.check(data, { id, send });
    else this.ways.get(id)?.receive(data);
  }

  private check(data: Buffer, way: ReturnPath) {
    const name = String(rtc.parseMessage(data)?.getAttributeValue('USERNAME') ?? '').split(':')[0]!;
    const known = this.checked.get(name);
    if (!known) return;
    const key = Buffer.from(known.password);
    const asked = rtc.parseMessage(data, key);
    if (!asked || asked.messageMethod !== rtc.methods.BINDING || asked.messageClass !== rtc.classes.REQUEST) return;
    this.ways.set(way.id, known.link);
    known.link.check(way, asked.attributesKeys.includes('USE-CANDIDATE'));
    const [, ip = '', port = ''] = /^(?:tcp )?(?:::ffff:)?(.*):(\d+)$/.exec(way.id) ?? [];
    const answer = new rtc.Message(rtc.methods.BINDING, rtc.classes.RESPONSE, asked.transactionId);
    answer.setAttribute('XOR-MAPPED-ADDRESS', [ip, Number(port)]);
    way.send(answer.addMessageIntegrity(key).addFingerprint().bytes);
  }
}
