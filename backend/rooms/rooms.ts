import { randomBytes } from 'node:crypto';
import type { CreateRoomRequest, JoinRequest } from '@livekit/protocol';
import type { WebSocket } from 'ws';
import { proto } from './libraries.ts';
import { grantsOf, permissionOf } from './permission.ts';
import { Person } from './person.ts';
import type { Ports } from './ports.ts';
import type { Removals } from './removals.ts';
import { answerRequest } from './requests.ts';
import { codecs, Room } from './room.ts';
import { Refusal, type RoomKeys, type RoomToken, signRoomToken } from './roomToken.ts';

const CHECK_INTERVAL = 500;
/** Clients ping at this interval, and give up after this time without an answer. Both are in seconds. */
const ping = { pingInterval: 5, pingTimeout: 15 };
/**
 * Room tokens that expire sooner than this, in seconds, are renewed for an hour, because people in a call must be able
 * to reconnect.
 */
const RENEW_BEFORE_SECS = 10 * 60;
const HOUR = 3600;

const defaults = { emptyTimeout: 300, departureTimeout: 20, maxParticipants: 0 };
/** Clients use the version to find out which features the server supports. */
const serverInfo = () => new proto.ServerInfo({ version: '1.9.0', protocol: 16 });

/** The media rooms of all calls of this backend. */
export class Rooms {
  readonly all = new Map<string, Room>();
  private readonly timer = setInterval(() => this.check(), CHECK_INTERVAL);
  private checkedAt = Date.now();

  constructor(
    readonly ports: Ports,
    private readonly keys: RoomKeys,
    readonly removals: Removals,
  ) {}

  close() {
    clearInterval(this.timer);
    for (const room of this.all.values()) for (const person of room.people.values()) person.close();
    this.ports.close();
  }

  /** Returns the room with this name, and creates it if needed. */
  open(name: string, wishes: Partial<CreateRoomRequest> = {}): Room {
    const found = this.all.get(name);
    if (found) return found;
    const { emptyTimeout, departureTimeout, maxParticipants, metadata } = wishes;
    const room = new Room(name, {
      emptyTimeout: emptyTimeout || defaults.emptyTimeout,
      departureTimeout: departureTimeout || defaults.departureTimeout,
      maxParticipants: maxParticipants || defaults.maxParticipants,
    });
    room.metadata = metadata ?? '';
    this.all.set(name, room);
    return room;
  }

  /** Throws if the room token does not allow its owner to join, or no longer does. */
  admit(roomToken: RoomToken) {
    const { room, roomJoin } = roomToken.video;
    if (!roomJoin || !room || !roomToken.sub) throw new Refusal(401, 'permissions denied');
    if (this.removals.covers(room, roomToken.sub, roomToken.nbf)) throw new Refusal(403, 'removed from the room');
    if (this.all.get(room)?.isFullFor(roomToken.sub)) throw new Refusal(403, 'the room is full');
  }

  /** Ends a call for everybody. Returns false if there is no room with this name. */
  remove(name: string): boolean {
    const room = this.all.get(name);
    for (const person of room?.people.values() ?? []) room!.remove(person, proto.DisconnectReason.ROOM_DELETED);
    return this.all.delete(name);
  }

  /** Lets somebody join, or continue after a lost socket. `host` is the name by which they reached this server. */
  enter(socket: WebSocket, roomToken: RoomToken, request: JoinRequest, host: string | undefined) {
    const person = request.reconnect ? this.find(roomToken, request.participantSid) : this.join(roomToken, request);
    if (!person) {
      // The person has timed out or the server was restarted, so the client has to join again.
      const { STATE_MISMATCH } = proto.DisconnectReason;
      const leave = new proto.LeaveRequest({ reason: STATE_MISMATCH, action: proto.LeaveRequest_Action.RECONNECT });
      socket.send(new proto.SignalResponse({ message: { case: 'leave', value: leave } }).toBinary());
      socket.close(1000);
      return;
    }
    socket.on('message', (data: Buffer) => {
      try {
        answerRequest(person, proto.SignalRequest.fromBinary(data), host);
      } catch (error) {
        console.error(`A request in a call failed: ${(error as Error).message}`);
      }
    });
    person.signals.attach(socket);
    if (request.reconnect) {
      const value = new proto.ReconnectResponse({ serverInfo: serverInfo(), lastMessageSeq: person.lastSequence });
      person.signals.send({ case: 'reconnect', value });
      person.room.catchUp(person);
      return;
    }
    person.signals.send({ case: 'join', value: this.welcome(person) });
    const { publisherOffer } = request;
    if (publisherOffer) person.signals.send({ case: 'answer', value: person.sections.answer(publisherOffer, host) });
  }

  private find({ video, sub }: RoomToken, sid: string): Person | undefined {
    const person = this.all.get(video.room!)?.people.get(sub!);
    return person?.sid === sid ? person : undefined;
  }

  private join(roomToken: RoomToken, { connectionSettings, clientInfo }: JoinRequest): Person {
    const room = this.open(roomToken.video.room!);
    const autoSubscribe = connectionSettings?.autoSubscribe ?? true;
    const person = new Person(room, roomToken, permissionOf(roomToken.video), clientInfo, autoSubscribe, this.ports);
    room.enter(person);
    return person;
  }

  private welcome(person: Person) {
    const { room } = person;
    return new proto.JoinResponse({
      room: room.info,
      participant: person.info(),
      otherParticipants: [...room.others(person)].filter((one) => one.isVisible).map((one) => one.info()),
      serverInfo: serverInfo(),
      ...ping,
      enabledPublishCodecs: codecs(),
      // Marks silence that a server inserts without encryption. This server inserts none.
      sifTrailer: randomBytes(32),
    });
  }

  private check() {
    const now = Date.now();
    // The machine was asleep or overloaded. What clients sent meanwhile must be read before they can count as lost.
    const isLate = now - this.checkedAt > 4 * CHECK_INTERVAL;
    this.checkedAt = now;
    if (isLate) return;
    for (const room of this.all.values()) {
      room.check(now);
      if (room.isOver(now)) this.all.delete(room.name);
      for (const person of room.people.values()) this.renew(person, now / 1000);
    }
  }

  private renew(person: Person, now: number) {
    if (person.roomToken.exp - now > RENEW_BEFORE_SECS) return;
    const { name, metadata, attributes, permission } = person;
    const video = { ...person.roomToken.video, ...grantsOf(permission) };
    const [nbf, exp] = [Math.floor(now), Math.floor(now) + HOUR];
    const roomToken = { ...person.roomToken, name, metadata, attributes, video, nbf, exp };
    if (person.signals.send({ case: 'refreshToken', value: signRoomToken(roomToken, this.keys) }))
      person.roomToken = roomToken;
  }
}
