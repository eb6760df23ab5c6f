import type { RtcpPacket, RtpPacket } from 'werift';
import { rtc } from './libraries.ts';
import type { Person } from './person.ts';
import type { Published, Stream } from './published.ts';
import { smooth } from './reception.ts';

/** The media packets from one person. Finds the track of each packet, and passes on the feedback of receivers. */
export class Incoming {
  /** The highest volume since the last report about speakers, from 0 to 1. */
  level = 0;
  /** The recent share of packets that were lost on their way to this person. */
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
    // The volume in decibels below the maximum. The first bit tells whether it is a voice.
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

  /** Finds the stream of a new SSRC: by the SSRC announced for it, or by the names in its first packets. */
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
