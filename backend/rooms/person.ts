import type {
  AddTrackRequest,
  ClientInfo,
  DisconnectReason,
  LeaveRequest_Action,
  ParticipantPermission,
  SignalResponse,
} from '@livekit/protocol';
import type { RtcpPacket, RtpPacket } from 'werift';
import type { WebSocket } from 'ws';
import { sidOf } from './ids.ts';
import { proto, rtc } from './libraries.ts';
import { type Credentials, Link } from './link.ts';
import { Mailbox } from './mailbox.ts';
import type { Pass } from './pass.ts';
import type { Ports } from './ports.ts';
import { Published, type Stream } from './published.ts';
import type { Room } from './room.ts';
import { Sections } from './sections.ts';
import { Subscribed } from './subscribed.ts';

/** What somebody may send at once; calls need four. */
const MAX_TRACKS = 20;
/** What may wait for a slow reader before its socket is cut off. */
const MAX_UNSENT = 4 << 20;

/** How long somebody may be without socket or media connection; clients come back within seconds when they can. */
const AWAY = 20_000;
const GOODBYE = 3000;
/** Clients say something every five seconds. */
const SOCKET_SILENCE = 16_000;

/** Names, metadata and attributes go to everybody at each change. */
const MAX_TEXT = 64 * 1024;

type Message = SignalResponse['message'];

interface Description {
  name?: string;
  metadata?: string;
  attributes?: Record<string, string>;
}

/** Somebody in a room, with what they send and receive. They stay the same when their socket or network changes. */
export class Person {
  readonly sid = sidOf('PA');
  readonly link: Link;
  readonly sections = new Sections(this);
  readonly mailbox = new Mailbox((data, reliable) => this.room.relay(this, data, reliable));
  /** By the tracks' sids: what they send, and what they receive. */
  readonly tracks = new Map<string, Published>();
  readonly subscriptions = new Map<string, Subscribed>();
  readonly joinedAt = Date.now();
  readonly identity: string;
  name: string;
  metadata: string;
  attributes: Record<string, string>;
  /** They are there for the others: their connection once stood. */
  isActive = false;
  hasLeft = false;
  /** The number of their last reliable message. */
  lastSequence = 0;
  /** The loudest sound since the speakers were last told, from 0 to 1. */
  level = 0;
  /** The largest share of packets that lately got lost on their way from here. */
  lossDown = 0;
  private awaySince?: number;
  private socketHeard = Date.now();
  private version = 0;
  private socket?: WebSocket;
  private readonly streams = new Map<number, Stream>();
  private iceName?: string;

  constructor(
    readonly room: Room,
    public pass: Pass,
    public permission: ParticipantPermission,
    private readonly client: ClientInfo | undefined,
    readonly autoSubscribe: boolean,
    private readonly ports: Ports,
  ) {
    this.identity = pass.sub ?? '';
    this.name = pass.name ?? '';
    this.metadata = pass.metadata ?? '';
    this.attributes = { ...pass.attributes };
    this.link = new Link({
      rtp: (packet) => this.hearRtp(packet),
      rtcp: (packet) => this.hearRtcp(packet),
      channel: (channel) => this.mailbox.add(channel),
      connected: () => room.welcome(this),
    });
    ports.watch(this.link);
  }

  get isVisible() {
    return this.isActive && !this.permission.hidden;
  }

  /** What the others are told about them; each time with a higher number, by which clients know the newest. */
  info(reason?: DisconnectReason) {
    const { JOINED, ACTIVE, DISCONNECTED } = proto.ParticipantInfo_State;
    return new proto.ParticipantInfo({
      sid: this.sid,
      identity: this.identity,
      name: this.name,
      metadata: this.metadata,
      attributes: this.attributes,
      permission: this.permission,
      state: this.hasLeft ? DISCONNECTED : this.isActive ? ACTIVE : JOINED,
      tracks: [...this.tracks.values()].map(({ info }) => info),
      isPublisher: this.tracks.size > 0,
      joinedAt: BigInt(Math.floor(this.joinedAt / 1000)),
      joinedAtMs: BigInt(this.joinedAt),
      version: ++this.version,
      disconnectReason: reason,
      clientProtocol: this.client?.clientProtocol,
      capabilities: this.client?.capabilities,
    });
  }

  /** Takes the socket on which they speak from now on. */
  attach(socket: WebSocket) {
    this.socket?.terminate();
    this.socket = socket;
    this.socketHeard = Date.now();
    this.awaySince = undefined;
    socket.on('message', () => {
      this.socketHeard = Date.now();
    });
    socket.on('close', () => {
      if (this.socket !== socket) return;
      this.socket = undefined;
      this.awaySince = Date.now();
    });
  }

  /** Gives false when there is no socket to send it on. */
  send(message: Message): boolean {
    const { socket } = this;
    if (socket?.readyState !== 1) return false;
    if (socket.bufferedAmount > MAX_UNSENT) {
      socket.terminate();
      return false;
    }
    socket.send(new proto.SignalResponse({ message }).toBinary());
    return true;
  }

  /** Ends their connection, with the reason that their client shows. */
  dismiss(reason: DisconnectReason, action?: LeaveRequest_Action) {
    this.send({ case: 'leave', value: new proto.LeaveRequest({ reason, action }) });
    this.socket?.close(1000);
  }

  /** They are gone, or can come back only with a new connection. */
  isLost(now: number) {
    if (this.socket && now - this.socketHeard > SOCKET_SILENCE) this.socket.terminate();
    const { closedAt, heard } = this.link;
    // A client that leaves says so on the socket too, perhaps a moment later.
    if (closedAt && (!this.socket || now - closedAt > GOODBYE)) return true;
    return now - heard > AWAY || now - (this.awaySince ?? now) > AWAY;
  }

  candidates(host: string | undefined) {
    return this.ports.candidates(host);
  }

  /** New ones when the client, by a new name of its own, looks for another way here. */
  credentialsFor(name: string): Credentials {
    if (this.iceName !== undefined && name !== this.iceName) {
      this.link.renew();
      this.ports.watch(this.link);
    }
    this.iceName = name;
    return this.link.credentials.at(-1)!;
  }

  /** Changes what is given; an attribute without a value goes. Gives false when it is too much. */
  describe({ name = this.name, metadata = this.metadata, attributes = {} }: Description): boolean {
    const all = Object.entries({ ...this.attributes, ...attributes }).filter(([, value]) => value !== '');
    if (JSON.stringify([name, metadata, all]).length > MAX_TEXT) return false;
    Object.assign(this, { name, metadata, attributes: Object.fromEntries(all) });
    this.room.tell(this);
    return true;
  }

  /** Changes what they may do, and ends what they may no longer. */
  permit(permission: ParticipantPermission) {
    this.permission = permission;
    for (const track of [...this.tracks.values()]) {
      if (this.mayPublish(track.info.source)) continue;
      const value = new proto.TrackUnpublishedResponse({ trackSid: track.info.sid });
      this.send({ case: 'trackUnpublished', value });
      this.unpublish(track);
    }
    if (!permission.canSubscribe) for (const { track } of [...this.subscriptions.values()]) this.unsubscribe(track);
    else if (this.autoSubscribe) this.room.showAll(this);
    this.room.tell(this);
  }

  mayPublish(source: number) {
    const { canPublish, canPublishSources } = this.permission;
    return canPublish && (canPublishSources.length === 0 || canPublishSources.includes(source));
  }

  publish(request: AddTrackRequest): Published | undefined {
    if (!this.mayPublish(request.source) || this.tracks.size >= MAX_TRACKS) return undefined;
    const isVideo = request.type === proto.TrackType.VIDEO;
    const mimeType = isVideo ? 'video/VP8' : request.disableRed ? 'audio/opus' : 'audio/red';
    const { cid, type, name, muted, width, height, source, layers, stereo, disableDtx, disableRed } = request;
    const { encryption, stream, audioFeatures, packetTrailerFeatures } = request;
    const info = new proto.TrackInfo({
      ...{ type, name, muted, width, height, source, layers, stereo, disableDtx, disableRed },
      ...{ encryption, stream, audioFeatures, packetTrailerFeatures, mimeType },
      sid: sidOf('TR'),
      simulcast: layers.length > 1,
      codecs: [{ mimeType, cid, layers }],
    });
    const track = new Published(info, this.sid, cid, this.link);
    this.tracks.set(info.sid, track);
    this.send({ case: 'trackPublished', value: new proto.TrackPublishedResponse({ cid, track: info }) });
    this.sections.place();
    this.room.share(this, track);
    return track;
  }

  unpublish(track: Published) {
    if (!this.tracks.delete(track.info.sid)) return;
    for (const [ssrc, stream] of this.streams) if (stream.track === track) this.streams.delete(ssrc);
    this.room.withdraw(this, track);
  }

  /** Silences a track for the others. Its sender's client follows, and can unmute it again. */
  mute(track: Published) {
    this.send({ case: 'mute', value: new proto.MuteTrackRequest({ sid: track.info.sid, muted: true }) });
    this.room.setMuted(this, track, true);
  }

  subscribe(track: Published) {
    if (!this.permission.canSubscribe || this.subscriptions.has(track.info.sid)) return;
    this.subscriptions.set(track.info.sid, new Subscribed(track, this.link));
    this.sections.ask();
  }

  unsubscribe(track: Published) {
    this.subscriptions.get(track.info.sid)?.end();
    if (this.subscriptions.delete(track.info.sid)) this.sections.ask();
  }

  /** Every stream that they send, for the reports about it. */
  get received(): Iterable<Stream> {
    return this.streams.values();
  }

  close() {
    this.hasLeft = true;
    for (const subscribed of this.subscriptions.values()) subscribed.end();
    this.ports.forget(this.link);
    this.link.close();
  }

  private hearRtp(packet: RtpPacket) {
    const { ssrc, extensions } = packet.header;
    const { mid, size, level } = this.sections.extensions;
    const textOf = (id: number) => extensions.find((one) => one.id === id)?.payload.toString() ?? '';
    let stream = this.streams.get(ssrc);
    if (!stream) {
      stream =
        [...this.tracks.values()].flatMap(({ streams }) => streams).find((one) => one.ssrc === ssrc) ??
        this.sections.streamAt(textOf(mid), textOf(size));
      if (!stream) return;
      this.streams.delete(stream.ssrc);
      stream.ssrc = ssrc;
      this.streams.set(ssrc, stream);
    }
    // In decibels below the loudest, after one bit that says whether it is a voice.
    const quiet = extensions.find(({ id }) => id === level)?.payload[0];
    if (quiet !== undefined) this.level = Math.max(this.level, 10 ** (-(quiet & 0x7f) / 20));
    stream.take(packet);
  }

  private hearRtcp(packet: RtcpPacket) {
    const subscribedAs = (ssrc: number) => [...this.subscriptions.values()].find((one) => one.ssrc === ssrc);
    if (packet instanceof rtc.RtcpSrPacket) this.streams.get(packet.ssrc)?.takeReport(packet);
    if (packet instanceof rtc.RtcpSrPacket || packet instanceof rtc.RtcpRrPacket) {
      for (const { fractionLost } of packet.reports) this.lossDown = Math.max(this.lossDown, fractionLost / 256);
    } else if (packet instanceof rtc.RtcpPayloadSpecificFeedback) {
      if (packet.feedback instanceof rtc.PictureLossIndication) subscribedAs(packet.feedback.mediaSsrc)?.askKeyFrame();
    } else if (packet instanceof rtc.RtcpTransportLayerFeedback && packet.feedback instanceof rtc.GenericNack) {
      subscribedAs(packet.feedback.mediaSourceSsrc)?.askAgain(packet.feedback.lost);
    }
  }
}
