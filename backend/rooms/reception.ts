import type { RtpHeader } from 'werift';
import { rtc } from './libraries.ts';

/** How far the sequence number `a` is ahead of `b`. Sequence numbers restart at 0 after 65,535. */
export const ahead = (a: number, b: number) => (((a - b) & 0xffff) ^ 0x8000) - 0x8000;

/** Updates a moving average of the last few seconds. Called twice a second. */
export const smooth = (average: number, now: number) => average + (now - average) / 5;

/**
 * Statistics about the received packets of one stream. Reports on them tell the sender about packet loss and round-trip
 * time.
 */
export class Reception {
  /** The recent share of lost packets. */
  loss = 0;
  private first?: number;
  private highest = 0;
  private received = 0;
  private reported = { expected: 0, received: 0 };
  private transit?: number;
  private jitter = 0;
  private clock = { time: 0, at: 0 };

  constructor(private readonly rate: number) {}

  count({ sequenceNumber, timestamp }: RtpHeader, now: number) {
    if (this.first === undefined) this.first = this.highest = sequenceNumber;
    const step = ahead(sequenceNumber, this.highest & 0xffff);
    if (step > 0) this.highest += step;
    this.received++;
    const transit = ((now * this.rate) / 1000 - timestamp) | 0;
    const change = Math.abs((transit - (this.transit ?? transit)) | 0);
    this.transit = transit;
    this.jitter += (change - this.jitter) / 16;
  }

  /** Stores the sender's clock, with which the sender will measure the round-trip time. */
  noteClock(ntp: bigint, now: number) {
    this.clock = { time: Number((ntp >> 16n) & 0xffffffffn), at: now };
  }

  report(ssrc: number, now: number) {
    const expected = this.first === undefined ? 0 : this.highest - this.first + 1;
    const expectedNow = expected - this.reported.expected;
    const lostNow = Math.max(0, expectedNow - (this.received - this.reported.received));
    const loss = expectedNow > 0 ? lostNow / expectedNow : 0;
    this.loss = smooth(this.loss, loss);
    this.reported = { expected, received: this.received };
    return new rtc.RtcpReceiverInfo({
      ssrc,
      fractionLost: Math.min(255, Math.floor(loss * 256)),
      packetsLost: Math.min(0x7fffff, Math.max(0, expected - this.received)),
      highestSequence: this.highest >>> 0,
      jitter: Math.round(this.jitter),
      lsr: this.clock.time,
      dlsr: this.clock.at ? Math.round(((now - this.clock.at) * 65_536) / 1000) : 0,
    });
  }
}
