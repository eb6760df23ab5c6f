import type { SubscribedQualityUpdate, TrackInfo, UpdateTrackSettings } from '@livekit/protocol';
import type { RtcpSrPacket, RtpPacket } from 'werift';
import { proto, rtc } from './libraries.ts';
import type { Link } from './link.ts';
import { Reception } from './reception.ts';
import type { Subscribed } from './subscribed.ts';
import { readPicture } from './vp8.ts';

/** Senders would drown in requests for whole pictures when everybody asks. */
const KEY_FRAME_INTERVAL = 300;
/** A picture size without packets for this long is not being sent now. */
const SILENCE = 1500;

/** The names that browsers give to a picture's sizes, from small to large. */
const SIZES = ['q', 'h', 'f'];

/** What is sent of a track: its sound, its picture, or one of the sizes of its picture. */
export class Stream {
  ssrc = 0;
  readonly reception: Reception;
  private heard = 0;
  private asked = 0;

  constructor(
    readonly track: Published,
    /** The place of its size in the order; 0 when there is but one. */
    readonly size: number,
  ) {
    this.reception = new Reception(track.isVideo ? 90_000 : 48_000);
  }

  isAlive(now: number) {
    return now - this.heard < SILENCE;
  }

  take(packet: RtpPacket) {
    const now = Date.now();
    this.heard = now;
    this.reception.count(packet.header, now);
    this.track.forward(this, packet, now);
  }

  takeReport(report: RtcpSrPacket) {
    this.reception.noteClock(report.senderInfo.ntpTimestamp, Date.now());
    for (const subscriber of this.track.subscribers) subscriber.passReport(this, report);
  }

  askKeyFrame(now = Date.now()) {
    if (!this.ssrc || now - this.asked < KEY_FRAME_INTERVAL) return;
    this.asked = now;
    const feedback = new rtc.PictureLossIndication({ senderSsrc: 1, mediaSsrc: this.ssrc });
    this.track.link.sendRtcp(new rtc.RtcpPayloadSpecificFeedback({ feedback }));
  }

  askAgain(lost: number[]) {
    const feedback = new rtc.GenericNack({ senderSsrc: 1, mediaSourceSsrc: this.ssrc, lost });
    this.track.link.sendRtcp(new rtc.RtcpTransportLayerFeedback({ feedback, header: feedback.header }));
  }
}

/** A microphone, camera or screen that somebody sends to the room. */
export class Published {
  readonly subscribers = new Set<Subscribed>();
  streams: Stream[] = [];
  /** What the sender's payload types stand for: "opus", "red" or "vp8". */
  codecs = new Map<number, string>();
  /** It was muted from outside, and the sender's client has not followed yet. */
  isSilenced = false;
  private wished?: number;

  constructor(
    readonly info: TrackInfo,
    /** The sid of the sender. */
    readonly owner: string,
    /** The sender's own name for the track. */
    readonly cid: string,
    readonly link: Link,
  ) {}

  get isVideo() {
    return this.info.type === proto.TrackType.VIDEO;
  }

  /** Prepares the streams announced in the sender's session description: one, or one for each named size. */
  expect(codecs: Map<number, string>, sizes: string[], ssrc = 0) {
    this.codecs = codecs;
    if (this.streams.length > 0) return;
    this.streams =
      sizes.length > 0 ? sizes.map((name) => new Stream(this, SIZES.indexOf(name))) : [new Stream(this, 0)];
    if (sizes.length === 0) this.streams[0]!.ssrc = ssrc;
  }

  /** The stream to which an unknown number belongs, by the name that its packets carry. */
  streamNamed(name: string): Stream | undefined {
    return this.streams.find(({ size }) => size === SIZES.indexOf(name)) ?? (name ? undefined : this.streams[0]);
  }

  forward(stream: Stream, { header, payload }: RtpPacket, now: number) {
    const codec = this.codecs.get(header.payloadType);
    if (!codec) return;
    const piece = this.isVideo ? readPicture(payload) : { startsKeyFrame: true, payload };
    for (const subscriber of this.subscribers) {
      subscriber.forward(stream, codec, header, piece.payload, piece.startsKeyFrame, now);
    }
  }

  /** The smallest size that fills what the subscriber shows. */
  sizeFor({ width, height, quality }: UpdateTrackSettings): number {
    if (!width || !height) return quality;
    const shown = Math.max(width, height);
    const fits = this.info.layers.filter((layer) => Math.max(layer.width, layer.height) >= shown);
    return Math.min(proto.VideoQuality.HIGH, ...fits.map((layer) => layer.quality));
  }

  /** The sender reconnected. Requests sent over the old socket may be lost, so they are sent again. */
  forgetWishes() {
    this.wished = undefined;
  }

  /** Which sizes the sender may stop to make, since nobody looks; undefined when that is as it was. */
  wishes(): SubscribedQualityUpdate | undefined {
    const wished = Math.max(-1, ...[...this.subscribers].map(({ size }) => size));
    if (!this.isVideo || wished === this.wished) return undefined;
    this.wished = wished;
    const { LOW, MEDIUM, HIGH } = proto.VideoQuality;
    const qualities = [LOW, MEDIUM, HIGH].map((quality) => ({ quality, enabled: quality <= wished }));
    return new proto.SubscribedQualityUpdate({
      trackSid: this.info.sid,
      subscribedQualities: qualities,
      subscribedCodecs: [{ codec: 'vp8', qualities }],
    });
  }
}
