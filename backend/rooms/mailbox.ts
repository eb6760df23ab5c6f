import type { RTCDataChannel } from 'werift';

/** What may wait for a person whose channel is not open yet, and for one who reads too slowly. */
const MAX_WAITING = 1000;
const MAX_UNSENT = 8 << 20;

/** The channels that the client opened for messages; they carry them both ways. */
export class Mailbox {
  private channels: { reliable?: RTCDataChannel; lossy?: RTCDataChannel } = {};
  private waiting: Buffer[] = [];

  constructor(private readonly take: (data: Buffer, reliable: boolean) => void) {}

  add(channel: RTCDataChannel) {
    const reliable = channel.label === '_reliable';
    if (!reliable && channel.label !== '_lossy') return;
    this.channels[reliable ? 'reliable' : 'lossy'] = channel;
    channel.onMessage.subscribe((data) => this.take(Buffer.from(data), reliable));
    // What others say to a newcomer arrives before their channel is open.
    if (reliable) for (const data of this.waiting.splice(0)) this.send(data, true);
  }

  /** Gives false when somebody is so far behind that messages can no longer be kept for them. */
  send(data: Buffer, reliable: boolean): boolean {
    const channel = this.channels[reliable ? 'reliable' : 'lossy'];
    if (!channel) return !reliable || this.waiting.push(data) < MAX_WAITING;
    if (channel.bufferedAmount > MAX_UNSENT) return !reliable;
    channel.send(data);
    return true;
  }
}
