import { randomBytes } from 'node:crypto';
import type { RtcpSrPacket, RtpHeader } from 'werift';
import { rtc } from './libraries.ts';
import type { Link } from './link.ts';
import type { Published, Stream } from './published.ts';
import { ahead } from './reception.ts';

/** Paused: no size of the picture is wanted. */
const OFF = -1;

/**
 * What one person gets of another's track. The packets are numbered anew, so that a change to another size of the
 * picture looks like one unbroken stream.
 */
export class Subscribed {
  readonly ssrc = randomBytes(4).readUInt32BE() || 1;
  /** The largest size of the picture that is wanted, or -1. */
  size = 2;
  /** The receiver's payload types by codec; none until the receiver has a place for the track. */
  private payloadTypes = new Map<string, number>();
  private readonly header: RtpHeader;
  private stream?: Stream;
  /** What is added to the stream's numbers and times. */
  private shift = { sequence: 0, time: 0 };
  /** The last packet by the stream's own number, how many came since it was chosen, and when the last left here. */
  private last = { sequence: 0, count: 0, time: 0, at: 0 };
  private sent = { packets: 0, bytes: 0 };

  constructor(
    readonly track: Published,
    private readonly link: Link,
  ) {
    this.header = new rtc.RtpHeader({ ssrc: this.ssrc });
    track.subscribers.add(this);
  }

  start(payloadTypes: Map<string, number>) {
    this.payloadTypes = payloadTypes;
    this.improve(Date.now());
  }

  end() {
    this.track.subscribers.delete(this);
  }

  choose(size: number) {
    this.size = size;
    if (size === OFF) this.stream = undefined;
    else this.improve(Date.now());
  }

  /** Asks for a key frame of a better stream than the present one, when there is any: only there can it change over. */
  improve(now: number) {
    if (!this.track.isVideo || this.size === OFF || this.payloadTypes.size === 0) return;
    const alive = this.track.streams.filter((stream) => stream.isAlive(now));
    const best = alive.sort((a, b) => this.worth(b, now) - this.worth(a, now))[0];
    if (best && best !== this.stream) best.askKeyFrame(now);
  }

  forward(stream: Stream, codec: string, source: RtpHeader, payload: Buffer, startsKeyFrame: boolean, now: number) {
    if (this.size === OFF || this.payloadTypes.size === 0) return;
    if (stream !== this.stream) {
      const isBetter = !this.stream || this.worth(stream, now) > this.worth(this.stream, now);
      if (!isBetter) return;
      if (!startsKeyFrame) {
        if (!this.stream) stream.askKeyFrame(now);
        return;
      }
      this.changeTo(stream, source, now);
    }
    const step = ahead(source.sequenceNumber, this.last.sequence);
    // Sent again, but from before the change: its new number belongs to another packet.
    if (step <= 0 && -step >= this.last.count) return;
    if (step > 0) {
      this.last = { sequence: source.sequenceNumber, count: this.last.count + step, time: source.timestamp, at: now };
    }
    const piece = codec === 'red' && !this.payloadTypes.has('red') ? newestOf(payload) : payload;
    const payloadType = this.payloadTypes.get(piece === payload ? codec : 'opus');
    if (payloadType === undefined) return;
    this.header.payloadType = payloadType;
    this.header.marker = source.marker;
    this.header.sequenceNumber = (source.sequenceNumber + this.shift.sequence) & 0xffff;
    this.header.timestamp = (source.timestamp + this.shift.time) >>> 0;
    this.sent.packets++;
    this.sent.bytes += piece.length;
    this.link.sendRtp(piece, this.header);
  }

  /** The sender's clock goes along, by which sound and picture are kept together. */
  passReport(stream: Stream, { senderInfo }: RtcpSrPacket) {
    if (stream !== this.stream) return;
    const info = new rtc.RtcpSenderInfo({
      ntpTimestamp: senderInfo.ntpTimestamp,
      rtpTimestamp: (senderInfo.rtpTimestamp + this.shift.time) >>> 0,
      packetCount: this.sent.packets >>> 0,
      octetCount: this.sent.bytes >>> 0,
    });
    this.link.sendRtcp(new rtc.RtcpSrPacket({ ssrc: this.ssrc, senderInfo: info }));
  }

  /** The receiver can't go on without a whole picture. */
  askKeyFrame() {
    this.stream?.askKeyFrame();
  }

  /** The receiver misses these packets, which it knows by their new numbers. */
  askAgain(lost: number[]) {
    const sources = lost
      .map((number) => (number - this.shift.sequence) & 0xffff)
      .filter((number) => ahead(this.last.sequence, number) < this.last.count);
    if (sources.length > 0) this.stream?.askAgain(sources);
  }

  /** The largest size up to the wanted one is best; a larger one is better than nothing. */
  private worth(stream: Stream, now: number) {
    if (!stream.isAlive(now)) return -100;
    return stream.size <= this.size ? stream.size : -stream.size;
  }

  private changeTo(stream: Stream, { sequenceNumber, timestamp }: RtpHeader, now: number) {
    if (this.last.at) {
      const next = this.last.sequence + this.shift.sequence + 1;
      // The streams' clocks begin anywhere: the time that passed here stands between the last picture and this one.
      const time = this.last.time + this.shift.time + Math.max(1, now - this.last.at) * (this.track.isVideo ? 90 : 48);
      this.shift = { sequence: (next - sequenceNumber) & 0xffff, time: (time - timestamp) | 0 };
    }
    this.stream = stream;
    this.last = { sequence: (sequenceNumber - 1) & 0xffff, count: 0, time: timestamp, at: now };
  }
}

/** A "red" packet repeats older sound in front of the newest, which alone is for those who don't know it. */
function newestOf(payload: Buffer) {
  let [head, older] = [0, 0];
  while (head < payload.length && payload[head]! & 0x80) {
    older += payload.readUInt16BE(head + 2) & 0x3ff;
    head += 4;
  }
  return payload.subarray(head + 1 + older);
}
