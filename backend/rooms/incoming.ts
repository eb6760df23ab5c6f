import type { RtcpPacket, RtpPacket } from 'werift';
import { rtc } from './libraries.ts';
import type { Person } from './person.ts';
import type { Published, Stream } from './published.ts';
import { smooth } from './reception.ts';

/** The media packets of one person: finds the track to which each belongs, and passes on what receivers ask for. */
export class Incoming {
  /** The loudest sound since the speakers were last told, from 0 to 1. */
  level = 0;
  /** The share of packets that lately got lost on their way to this person. */
  lossDown = 0;
  private readonly streams = new Map<number, Stream>();

  constructor(private readonly person: Person) {}

  all(): Iterable<Stream> {
    return this.streams.values();
  }

  forget(track: Published) {
    for (const [ssrc, stream] of this.streams) if (stream.track === track) this.streams.delete(ssrc);
  }

  take(packet: RtpPacket) {
    const { ssrc, extensions } = packet.header;
    const { level } = this.person.sections.extensions;
    const stream = this.streams.get(ssrc) ?? this.find(packet);
    if (!stream) return;
    // In decibels below the loudest, after one bit that says whether it is a voice.
    const quiet = extensions.find(({ id }) => id === level)?.payload[0];
    if (quiet !== undefined) this.level = Math.max(this.level, 10 ** (-(quiet & 0x7f) / 20));
    stream.take(packet);
  }

  takeReport(packet: RtcpPacket) {
    const subscribedAs = (ssrc: number) =>
      [...this.person.subscriptions.values()].find((subscribed) => subscribed.ssrc === ssrc);
    if (packet instanceof rtc.RtcpSrPacket) this.streams.get(packet.ssrc)?.takeReport(packet);
    if (packet instanceof rtc.RtcpSrPacket || packet instanceof rtc.RtcpRrPacket) {
      for (const { fractionLost } of packet.reports) this.lossDown = smooth(this.lossDown, fractionLost / 256);
    } else if (packet instanceof rtc.RtcpPayloadSpecificFeedback) {
      if (packet.feedback instanceof rtc.PictureLossIndication) subscribedAs(packet.feedback.mediaSsrc)?.askKeyFrame();
    } else if (packet instanceof rtc.RtcpTransportLayerFeedback && packet.feedback instanceof rtc.GenericNack) {
      subscribedAs(packet.feedback.mediaSourceSsrc)?.askAgain(packet.feedback.lost);
    }
  }

  /** Finds a new stream by the number that was announced for it, or by the names that its first packets carry. */
  private find({ header: { ssrc, extensions } }: RtpPacket): Stream | undefined {
    const { tracks, sections } = this.person;
    const textOf = (number: number) => extensions.find(({ id }) => id === number)?.payload.toString() ?? '';
    const stream =
      [...tracks.values()].flatMap(({ streams }) => streams).find((one) => one.ssrc === ssrc) ??
      sections.streamAt(textOf(sections.extensions.mid), textOf(sections.extensions.size));
    if (!stream) return undefined;
    this.streams.delete(stream.ssrc);
    stream.ssrc = ssrc;
    this.streams.set(ssrc, stream);
    return stream;
  }
}
