import type { SubscribedQualityUpdate, TrackInfo, UpdateTrackSettings } from '@livekit/protocol';
import type { RtcpSrPacket, RtpPacket } from 'werift';
import { proto, rtc } from './libraries.ts';
import type { Link } from './link.ts';
import { Reception } from './reception.ts';
import type { Subscribed } from './subscribed.ts';
import { readPicture } from './vp8.ts';

/** Senders would be overloaded if each receiver's request for a key frame reached them. */
const KEY_FRAME_INTERVAL = 300;
/** A resolution without packets for this long is currently not being sent. */
const INACTIVE_AFTER_MS = 1500;

/** The names that browsers give to the resolutions, from low to high. */
const SIZES = ['q', 'h', 'f'];

/** One stream of a track: its audio, its video, or one of the resolutions of its video. */
export class Stream {
  ssrc = 0;
  readonly reception: Reception;
  private heard = 0;
  private asked = 0;

  constructor(
    readonly track: Published,
    /** The index of its resolution; 0 if there is only one. */
    readonly size: number,
  ) {
    this.reception = new Reception(track.isVideo ? 90_000 : 48_000);
  }

  isAlive(now: number) {
    return now - this.heard < INACTIVE_AFTER_MS;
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
  /** The codec of each of the sender's payload types: "opus", "red" or "vp8". */
  codecs = new Map<number, string>();
  /** The server muted the track, and the sender's client has not followed yet. */
  isSilenced = false;
  private requestedSize?: number;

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

  /** The stream of a new SSRC, by the name of the resolution in its packets. */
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

  /** The lowest resolution that fills the area in which the subscriber shows the video. */
  sizeFor({ width, height, quality }: UpdateTrackSettings): number {
    if (!width || !height) return quality;
    const shown = Math.max(width, height);
    const fits = this.info.layers.filter((layer) => Math.max(layer.width, layer.height) >= shown);
    return Math.min(proto.VideoQuality.HIGH, ...fits.map((layer) => layer.quality));
  }

  /** The sender reconnected. Requests sent over the old socket may be lost, so they are sent again. */
  resetQualityUpdate() {
    this.requestedSize = undefined;
  }

  /** Tells the sender which resolutions nobody watches, so that it stops encoding them. Undefined if unchanged. */
  qualityUpdate(): SubscribedQualityUpdate | undefined {
    const wished = Math.max(-1, ...[...this.subscribers].map(({ size }) => size));
    if (!this.isVideo || wished === this.requestedSize) return undefined;
    this.requestedSize = wished;
    const { LOW, MEDIUM, HIGH } = proto.VideoQuality;
    const qualities = [LOW, MEDIUM, HIGH].map((quality) => ({ quality, enabled: quality <= wished }));
    return new proto.SubscribedQualityUpdate({
      trackSid: this.info.sid,
      subscribedQualities: qualities,
      subscribedCodecs: [{ codec: 'vp8', qualities }],
    });
  }
}
