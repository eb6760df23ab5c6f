import { randomBytes } from 'node:crypto';
import type { RtcpSrPacket, RtpHeader } from 'werift';
import { rtc } from './libraries.ts';
import type { Link } from './link.ts';
import type { Published, Stream } from './published.ts';
import { ahead } from './reception.ts';

/** Paused: no resolution is wanted. */
const OFF = -1;

/**
 * One person's subscription to another person's track. The packets get new sequence numbers, so that a switch to
 * another resolution looks like one continuous stream.
 */
export class Subscribed {
  readonly ssrc = randomBytes(4).readUInt32BE() || 1;
  /** The highest resolution that is wanted, or -1. */
  size = 2;
  /** The receiver's payload types by codec. Empty until the receiver has a section for the track. */
  private payloadTypes = new Map<string, number>();
  private readonly header: RtpHeader;
  private stream?: Stream;
  /** What is added to the sequence numbers and timestamps of the source stream. */
  private shift = { sequence: 0, time: 0 };
  /**
   * The last packet in the numbering of the source stream, the number of packets since the switch to it, and when the
   * last one was sent.
   */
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

  /**
   * If there is a better stream than the current one, requests a key frame from it, because only there it is possible
   * to switch.
   */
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
    // This packet was sent again, but is from before the switch. Its new number belongs to another packet.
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

  /** Passes on the sender's clock, which receivers need to synchronise audio and video. */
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

  /** The receiver cannot continue without a key frame. */
  askKeyFrame() {
    this.stream?.askKeyFrame();
  }

  /** The receiver has lost these packets. It knows them by their new sequence numbers. */
  askAgain(lost: number[]) {
    const sources = lost
      .map((number) => (number - this.shift.sequence) & 0xffff)
      .filter((number) => ahead(this.last.sequence, number) < this.last.count);
    if (sources.length > 0) this.stream?.askAgain(sources);
  }

  /** The highest resolution up to the wanted one is best. A higher one is better than nothing. */
  private worth(stream: Stream, now: number) {
    if (!stream.isAlive(now)) return -100;
    return stream.size <= this.size ? stream.size : -stream.size;
  }

  private changeTo(stream: Stream, { sequenceNumber, timestamp }: RtpHeader, now: number) {
    if (this.last.at) {
      const next = this.last.sequence + this.shift.sequence + 1;
      // The clock of each stream starts at an arbitrary value. So the time since the last packet determines the new
      // timestamp.
      const time = this.last.time + this.shift.time + Math.max(1, now - this.last.at) * (this.track.isVideo ? 90 : 48);
      this.shift = { sequence: (next - sequenceNumber) & 0xffff, time: (time - timestamp) | 0 };
    }
    this.stream = stream;
    this.last = { sequence: (sequenceNumber - 1) & 0xffff, count: 0, time: timestamp, at: now };
  }
}

/** A "red" packet contains older audio before the newest. Receivers without this codec get only the newest part. */
function newestOf(payload: Buffer) {
  let [head, older] = [0, 0];
  while (head < payload.length && payload[head]! & 0x80) {
    older += payload.readUInt16BE(head + 2) & 0x3ff;
    head += 4;
  }
  return payload.subarray(head + 1 + older);
}
