import type { RTCDataChannel } from 'werift';

/** The largest data-channel message that every browser accepts. */
export const MAX_MESSAGE = 65_536;
/** Messages kept for a person whose channel is not open yet, and bytes that may queue for one who reads slowly. */
const MAX_WAITING = 1000;
const MAX_UNSENT = 8 << 20;

/** The data channels of a client, for messages in both directions. */
export class Mailbox {
  private reliable?: RTCDataChannel;
  private lossy?: RTCDataChannel;
  private waiting: Buffer[] = [];

  constructor(private readonly take: (data: Buffer, reliable: boolean) => void) {}

  add(channel: RTCDataChannel) {
    const isReliable = channel.label === '_reliable';
    if (isReliable) this.reliable = channel;
    else if (channel.label === '_lossy') this.lossy = channel;
    else return;
    channel.onMessage.subscribe((data) => this.take(Buffer.from(data), isReliable));
    // Others may send messages to a newcomer before their channel is open.
    if (isReliable) for (const data of this.waiting.splice(0)) channel.send(data);
  }

  /** Returns false if the person is so far behind that messages can no longer be queued for them. */
  send(data: Buffer, reliable: boolean): boolean {
    if (data.length > MAX_MESSAGE) return true;
    const channel = reliable ? this.reliable : this.lossy;
    if (channel && channel.bufferedAmount <= MAX_UNSENT) channel.send(data);
    else if (channel) return !reliable;
    else if (reliable && this.waiting.length < MAX_WAITING) this.waiting.push(data);
    return true;
  }
}
