import type { AddTrackRequest, ClientInfo, DisconnectReason, ParticipantPermission } from '@livekit/protocol';
import { sidOf } from './ids.ts';
import { Incoming } from './incoming.ts';
import { proto } from './libraries.ts';
import { type Credentials, Link } from './link.ts';
import { Mailbox } from './mailbox.ts';
import type { Ports } from './ports.ts';
import { Published } from './published.ts';
import type { Room } from './room.ts';
import type { RoomToken } from './roomToken.ts';
import { Sections } from './sections.ts';
import { Signals } from './signals.ts';
import { Subscribed } from './subscribed.ts';

/** Maximum number of tracks that one person can send at the same time. Calls need four. */
const MAX_TRACKS = 20;
/** Maximum length of a name with its metadata and attributes, because everybody receives them on each change. */
const MAX_TEXT = 64 * 1024;
/** How long somebody may be without a socket or media connection. Working clients reconnect within seconds. */
const RECONNECT_TIMEOUT_MS = 20_000;
const LEAVE_GRACE_MS = 3000;

interface Description {
  name?: string;
  metadata?: string;
  attributes?: Record<string, string>;
}

/**
 * A participant of a room, with the tracks that they send and receive. The object stays the same when their socket or
 * network changes.
 */
export class Person {
  readonly sid = sidOf('PA');
  readonly joinedAt = Date.now();
  readonly signals = new Signals();
  readonly sections = new Sections(this);
  readonly incoming = new Incoming(this);
  readonly mailbox = new Mailbox((data, reliable) => this.room.relay(this, data, reliable));
  readonly link: Link;
  /** Sent tracks and received tracks, each by the track's sid. */
  readonly tracks = new Map<string, Published>();
  readonly subscriptions = new Map<string, Subscribed>();
  readonly identity: string;
  name: string;
  metadata: string;
  attributes: Record<string, string>;
  /** Whether their media connection has been established at least once. Until then the others cannot see them. */
  isActive = false;
  hasLeft = false;
  /** The sequence number of their last reliable message. */
  lastSequence = 0;
  private version = 0;
  private iceName?: string;

  constructor(
    readonly room: Room,
    public roomToken: RoomToken,
    public permission: ParticipantPermission,
    private readonly client: ClientInfo | undefined,
    readonly autoSubscribe: boolean,
    private readonly ports: Ports,
  ) {
    this.identity = roomToken.sub ?? '';
    this.name = roomToken.name ?? '';
    this.metadata = roomToken.metadata ?? '';
    this.attributes = { ...roomToken.attributes };
    this.link = new Link({
      rtp: (packet) => this.incoming.take(packet),
      rtcp: (packet) => this.incoming.takeReport(packet),
      channel: (channel) => this.mailbox.add(channel),
      connected: () => room.welcome(this),
    });
    ports.watch(this.link);
  }

  get isVisible() {
    return this.isActive && !this.permission.hidden;
  }

  /**
   * What clients are told about this person. The version increases with each call, so that clients recognise the newest
   * state.
   */
  info(reason?: DisconnectReason) {
    const { sid, identity, name, metadata, attributes, permission, joinedAt } = this;
    const { JOINED, ACTIVE, DISCONNECTED } = proto.ParticipantInfo_State;
    return new proto.ParticipantInfo({
      sid,
      identity,
      name,
      metadata,
      attributes,
      permission,
      state: this.hasLeft ? DISCONNECTED : this.isActive ? ACTIVE : JOINED,
      tracks: [...this.tracks.values()].map(({ info }) => info),
      isPublisher: this.tracks.size > 0,
      joinedAt: BigInt(Math.floor(joinedAt / 1000)),
      joinedAtMs: BigInt(joinedAt),
      version: ++this.version,
      disconnectReason: reason,
      clientProtocol: this.client?.clientProtocol,
      capabilities: this.client?.capabilities,
    });
  }

  /** Whether the person has left, or can only come back with a new connection. */
  isLost(now: number) {
    this.signals.check(now);
    const { closedAt, heard } = this.link;
    // A client that leaves also says so over the socket, perhaps a moment later.
    if (closedAt && (!this.signals.isOpen || now - closedAt > LEAVE_GRACE_MS)) return true;
    return now - heard > RECONNECT_TIMEOUT_MS || now - (this.signals.awaySince ?? now) > RECONNECT_TIMEOUT_MS;
  }

  candidates(host: string | undefined) {
    return this.ports.candidates(host);
  }

  /**
   * Returns the current credentials. A new client name means that the client restarts its connectivity checks, which
   * requires new ones.
   */
  credentialsFor(name: string): Credentials {
    if (this.iceName !== undefined && name !== this.iceName) {
      this.link.renew();
      this.ports.watch(this.link);
    }
    this.iceName = name;
    return this.link.credentials.at(-1)!;
  }

  /** Changes the given fields; an empty value removes an attribute. Returns false if they are too long. */
  describe({ name = this.name, metadata = this.metadata, attributes = {} }: Description): boolean {
    const all = Object.entries({ ...this.attributes, ...attributes }).filter(([, value]) => value !== '');
    if (JSON.stringify([name, metadata, all]).length > MAX_TEXT) return false;
    Object.assign(this, { name, metadata, attributes: Object.fromEntries(all) });
    this.room.tell(this);
    return true;
  }

  /** Changes the person's permissions, and ends tracks that are no longer allowed. */
  permit(permission: ParticipantPermission) {
    this.permission = permission;
    for (const track of [...this.tracks.values()]) {
      if (this.mayPublish(track.info.source)) continue;
      const value = new proto.TrackUnpublishedResponse({ trackSid: track.info.sid });
      this.signals.send({ case: 'trackUnpublished', value });
      this.unpublish(track);
    }
    if (!permission.canSubscribe) for (const { track } of [...this.subscriptions.values()]) this.unsubscribe(track);
    else if (this.autoSubscribe) this.room.showAll(this);
    this.room.tell(this);
  }

  publish(request: AddTrackRequest) {
    if (!this.mayPublish(request.source) || this.tracks.size >= MAX_TRACKS) return;
    const isVideo = request.type === proto.TrackType.VIDEO;
    const mimeType = isVideo ? 'video/VP8' : request.disableRed ? 'audio/opus' : 'audio/red';
    const { cid, type, name, muted, width, height, source, layers, stereo, disableDtx, disableRed } = request;
    const { encryption, stream, audioFeatures, packetTrailerFeatures } = request;
    const info = new proto.TrackInfo({
      type,
      name,
      muted,
      width,
      height,
      source,
      layers,
      stereo,
      disableDtx,
      disableRed,
      encryption,
      stream,
      audioFeatures,
      packetTrailerFeatures,
      mimeType,
      sid: sidOf('TR'),
      simulcast: layers.length > 1,
      codecs: [{ mimeType, cid, layers }],
    });
    const track = new Published(info, this.sid, cid, this.link);
    this.tracks.set(info.sid, track);
    this.signals.send({ case: 'trackPublished', value: new proto.TrackPublishedResponse({ cid, track: info }) });
    this.sections.place();
    this.room.share(this, track);
  }

  unpublish(track: Published) {
    if (!this.tracks.delete(track.info.sid)) return;
    this.incoming.forget(track);
    this.room.withdraw(this, track);
  }

  /** Mutes a track for the others. The sender's client is asked to mute as well, and can unmute the track again. */
  mute(track: Published) {
    track.isSilenced = true;
    this.signals.send({ case: 'mute', value: new proto.MuteTrackRequest({ sid: track.info.sid, muted: true }) });
    this.room.setMuted(this, track, true);
  }

  /** Repeats what the client may have missed while it had no socket. */
  remind() {
    this.sections.forgetAsked();
    for (const track of this.tracks.values()) {
      track.resetQualityUpdate();
      if (track.isSilenced) this.mute(track);
    }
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

  close() {
    this.hasLeft = true;
    for (const subscribed of this.subscriptions.values()) subscribed.end();
    this.ports.forget(this.link);
    this.link.close();
  }

  private mayPublish(source: number) {
    const { canPublish, canPublishSources } = this.permission;
    return canPublish && (canPublishSources.length === 0 || canPublishSources.includes(source));
  }
}
