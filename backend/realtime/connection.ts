import type { WebSocket } from 'ws';
import type { Claims, Row } from '../db/types.ts';
import { TokenError } from '../keys.ts';
import { Channel, type Hub, Refusal } from './channel.ts';
import { type Frame, readFrame, type Version, writeFrame } from './frames.ts';

/** The same limit as on the hosted service. */
const MAX_CHANNELS = 100;
/**
 * Bytes that may queue for a slow client before it is disconnected, and messages it may send before the server stops
 * reading for a while.
 */
const MAX_UNSENT = 8 << 20;
const MAX_PENDING = 100;

/** One WebSocket with the channels that its client has joined. */
export class Connection {
  private channels = new Map<string, Channel>();
  private work = Promise.resolve();
  private pending = 0;
  private heard = true;

  constructor(
    private hub: Hub,
    private socket: WebSocket,
    readonly version: Version,
    /** Claims of the API key in the URL, which apply until the client sends a token. */
    private visitor: Claims,
  ) {
    socket.on('message', (data, isBinary) => {
      this.heard = true;
      if (++this.pending > MAX_PENDING) socket.pause();
      this.work = this.work.then(async () => {
        try {
          await this.take(data as Buffer, isBinary);
        } catch (error) {
          console.error(`A message to the live feed failed: ${(error as Error).message}`);
        }
        if (--this.pending === 0) socket.resume();
      });
    });
    socket.on('pong', () => {
      this.heard = true;
    });
    socket.on('close', () => {
      for (const channel of [...this.channels.values()]) channel.leave();
    });
  }

  get open() {
    return this.socket.readyState === this.socket.OPEN;
  }

  /** Called at regular intervals. A socket that was silent since the last call is dead. */
  checkAlive() {
    if (!this.heard) return this.socket.terminate();
    this.heard = false;
    this.socket.ping();
  }

  /** Closes the channels to which these people have lost their rights, also one that is just opening. */
  recheck(people: readonly string[]) {
    this.work = this.work.then(async () => {
      for (const channel of this.channels.values()) {
        await channel
          .recheck(people)
          .catch((error) => console.error(`A channel was not checked: ${(error as Error).message}`));
      }
    });
  }

  send(data: string | Buffer) {
    if (!this.open) return;
    if (this.socket.bufferedAmount > MAX_UNSENT) this.socket.terminate();
    else this.socket.send(data);
  }

  sendFrame = (frame: Frame) => this.send(writeFrame(this.version, frame));

  /** Sends a row change that was serialised once for all its listeners. */
  sendChange(topic: string, ids: number[], change: string) {
    const payload = `{"ids":${JSON.stringify(ids)},"data":${change}}`;
    const place = JSON.stringify(topic);
    this.send(
      this.version === '2.0.0'
        ? `[null,null,${place},"postgres_changes",${payload}]`
        : `{"join_ref":null,"ref":null,"topic":${place},"event":"postgres_changes","payload":${payload}}`,
    );
  }

  reply({ join_ref, ref, topic }: Frame, status: 'ok' | 'error', response: Row = {}) {
    this.sendFrame({ join_ref, ref, topic, event: 'phx_reply', payload: { status, response } });
  }

  forget(topic: string, channel: Channel) {
    if (this.channels.get(topic) === channel) this.channels.delete(topic);
  }

  private async take(data: Buffer, isBinary: boolean) {
    const read = readFrame(data, isBinary);
    if (!read) return;
    const { frame, broadcast } = read;
    if (frame.topic === 'phoenix') return this.reply(frame, frame.event === 'heartbeat' ? 'ok' : 'error');
    if (frame.event === 'phx_join') return this.join(frame);
    const channel = this.channels.get(frame.topic);
    if (!channel?.isFor(frame)) return this.reply(frame, 'error', { reason: 'unmatched topic' });
    if (broadcast) return channel.broadcast(frame, broadcast);
    switch (frame.event) {
      case 'presence':
        return channel.presence(frame);
      case 'access_token':
        return this.renew(channel, frame);
      case 'phx_leave':
        this.reply(frame, 'ok');
        return channel.close();
      default:
        return this.reply(frame, 'error', { reason: 'Unknown event' });
    }
  }

  private claimsIn({ payload }: Frame): Claims {
    return typeof payload.access_token === 'string' ? this.hub.keys.claimsFor(payload.access_token) : this.visitor;
  }

  private async join(frame: Frame) {
    // A client that joins again has lost track of its first join.
    this.channels.get(frame.topic)?.close();
    try {
      if (this.channels.size >= MAX_CHANNELS) throw new Refusal('ChannelRateLimitReached: Too many channels');
      const channel = await Channel.open(this.hub, this, frame, this.claimsIn(frame));
      this.channels.set(frame.topic, channel);
    } catch (error) {
      const told = error instanceof Refusal || error instanceof TokenError;
      this.reply(frame, 'error', { reason: told ? error.message : 'The channel could not be opened' });
      if (!told) throw error;
    }
  }

  private async renew(channel: Channel, frame: Frame) {
    let claims: Claims;
    try {
      claims = this.claimsIn(frame);
    } catch (error) {
      return channel.close((error as Error).message);
    }
    await channel.renew(claims);
  }
}
