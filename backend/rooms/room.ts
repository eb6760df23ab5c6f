import type { DataPacket, DisconnectReason, ParticipantInfo } from '@livekit/protocol';
import { sidOf } from './ids.ts';
import { proto } from './libraries.ts';
import type { Person } from './person.ts';
import type { Published } from './published.ts';
import { Reports } from './reports.ts';

interface Limits {
  /** Seconds for which the room stays open before anybody joins, and after the last person has left. */
  emptyTimeout: number;
  departureTimeout: number;
  /** 0 means no limit. */
  maxParticipants: number;
}

const updateOf = (participants: ParticipantInfo[]) => ({
  case: 'update' as const,
  value: new proto.ParticipantUpdate({ participants }),
});

/** The media room of a call: its participants, and what they send each other. */
export class Room {
  readonly sid = sidOf('RM');
  readonly people = new Map<string, Person>();
  metadata = '';
  private readonly createdAt = Date.now();
  private emptySince = Date.now();
  private wasUsed = false;
  /** People who have left, by identity, for clients that had no socket at that moment. */
  private readonly left = new Map<string, ParticipantInfo>();
  private readonly reports = new Reports(this);

  constructor(
    readonly name: string,
    private readonly limits: Limits,
  ) {}

  get info() {
    const visible = [...this.people.values()].filter((person) => person.isVisible);
    return new proto.Room({
      ...this.limits,
      sid: this.sid,
      name: this.name,
      metadata: this.metadata,
      creationTime: BigInt(Math.floor(this.createdAt / 1000)),
      creationTimeMs: BigInt(this.createdAt),
      enabledCodecs: codecs(),
      numParticipants: visible.length,
      numPublishers: visible.filter(({ tracks }) => tracks.size > 0).length,
    });
  }

  isFullFor(identity: string) {
    const { maxParticipants } = this.limits;
    return maxParticipants > 0 && this.people.size >= maxParticipants && !this.people.has(identity);
  }

  isOver(now: number) {
    const { emptyTimeout, departureTimeout } = this.limits;
    const seconds = this.wasUsed ? departureTimeout : emptyTimeout;
    return this.people.size === 0 && now - this.emptySince > seconds * 1000;
  }

  *others(person: Person): Iterable<Person> {
    for (const other of this.people.values()) if (other !== person) yield other;
  }

  enter(person: Person) {
    const former = this.people.get(person.identity);
    if (former) this.remove(former, proto.DisconnectReason.DUPLICATE_IDENTITY);
    this.people.set(person.identity, person);
    this.wasUsed = true;
    if (person.autoSubscribe) this.showAll(person);
  }

  /** Subscribes a person to all existing tracks. */
  showAll(person: Person) {
    for (const other of this.others(person)) {
      if (other.isVisible) for (const track of other.tracks.values()) person.subscribe(track);
    }
  }

  /** Called when a person's media connection is established. From now on the others can see and hear them. */
  welcome(person: Person) {
    person.isActive = true;
    this.tell(person);
    for (const track of person.tracks.values()) this.offer(person, track);
    for (const subscribed of person.subscriptions.values()) subscribed.improve(Date.now());
  }

  share(person: Person, track: Published) {
    this.tell(person);
    this.offer(person, track);
  }

  withdraw(person: Person, track: Published) {
    this.tell(person);
    for (const other of this.others(person)) other.unsubscribe(track);
  }

  /** Doesn't notify the sender, whose client already knows: an outdated state would confuse it. */
  setMuted(person: Person, track: Published, muted: boolean) {
    if (track.info.muted === muted) return;
    track.info.muted = muted;
    this.tellOthers(person);
  }

  /** Sends everybody the current state of a person. */
  tell(person: Person) {
    person.signals.send(updateOf([person.info()]));
    this.tellOthers(person);
  }

  /** Sends a person who was disconnected the current state of everybody, including those who left meanwhile. */
  catchUp(person: Person) {
    person.remind();
    const present = [...this.people.values()].filter((one) => one === person || one.isVisible);
    const left = [...this.left.values()].filter(({ identity }) => !this.people.has(identity));
    person.signals.send(updateOf([...left, ...present.map((one) => one.info())]));
    this.reports.tellAll(person);
  }

  update(metadata: string) {
    this.metadata = metadata;
    for (const person of this.people.values()) {
      person.signals.send({ case: 'roomUpdate', value: new proto.RoomUpdate({ room: this.info }) });
    }
  }

  remove(person: Person, reason: DisconnectReason, action = proto.LeaveRequest_Action.DISCONNECT) {
    if (person.hasLeft) return;
    person.signals.send({ case: 'leave', value: new proto.LeaveRequest({ reason, action }) });
    person.signals.close();
    // Otherwise clients would keep showing somebody as speaking who left while talking.
    this.reports.silence(person);
    person.close();
    this.people.delete(person.identity);
    this.left.set(person.identity, person.info(reason));
    this.tellOthers(person, reason);
    for (const track of person.tracks.values()) for (const other of this.people.values()) other.unsubscribe(track);
    this.emptySince = Date.now();
  }

  /** Forwards a message. The server sets its sender, so that nobody can impersonate somebody else. */
  relay(person: Person, data: Buffer, reliable: boolean) {
    let packet: DataPacket;
    try {
      packet = proto.DataPacket.fromBinary(data);
    } catch {
      return;
    }
    // Only this server reports who is speaking.
    if (!person.permission.canPublishData || packet.value.case === 'speaker') return;
    if (packet.sequence > 0) {
      // After an interruption, the client repeats messages that may not have arrived.
      if (packet.sequence <= person.lastSequence) return;
      person.lastSequence = packet.sequence;
    }
    packet.participantIdentity = person.identity;
    packet.participantSid = person.sid;
    const user = packet.value.case === 'user' ? packet.value.value : undefined;
    if (user) Object.assign(user, { participantIdentity: person.identity, participantSid: person.sid });
    const to = packet.destinationIdentities.length ? packet.destinationIdentities : (user?.destinationIdentities ?? []);
    this.post(packet, reliable, this.others(person), to, user?.destinationSids);
  }

  /** Sends a message to the people named by identity or sid, or to all if none are named. */
  post(packet: DataPacket, reliable: boolean, people: Iterable<Person>, identities: string[], sids: string[] = []) {
    const data = Buffer.from(packet.toBinary());
    const isForAll = identities.length + sids.length === 0;
    for (const person of people) {
      if (!isForAll && !identities.includes(person.identity) && !sids.includes(person.sid)) continue;
      if (!person.mailbox.send(data, reliable)) {
        this.remove(person, proto.DisconnectReason.STATE_MISMATCH, proto.LeaveRequest_Action.RECONNECT);
      }
    }
  }

  /** Runs twice a second. */
  check(now: number) {
    for (const person of this.people.values()) {
      const lost = person.isLost(now);
      if (lost) this.remove(person, proto.DisconnectReason.CONNECTION_TIMEOUT, proto.LeaveRequest_Action.RECONNECT);
      else person.sections.ask(now);
    }
    this.reports.send(now);
  }

  private tellOthers(person: Person, reason?: DisconnectReason) {
    if (!person.isVisible) return;
    const message = updateOf([person.info(reason)]);
    for (const other of this.others(person)) other.signals.send(message);
  }

  private offer(person: Person, track: Published) {
    if (!person.isVisible) return;
    for (const other of this.others(person)) if (other.autoSubscribe) other.subscribe(track);
  }
}

/** The codecs that clients may send. Announcing them lets a client publish without waiting for an answer first. */
export const codecs = () => ['video/VP8', 'audio/opus', 'audio/red'].map((mime) => new proto.Codec({ mime }));
