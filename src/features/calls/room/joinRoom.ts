/** Joins the media room of a pass and leaves it again. Rooms follow one another when a call is rebuilt, so none may outlive its own. */
import { DisconnectReason, LogLevel, type RemoteTrackPublication, Room, RoomEvent, setLogLevel } from 'livekit-client';
import { callPrefs } from './callPrefs';
import { sendLongPackets } from './longPackets';
import { media } from './media';
import { roomOptions } from './roomOptions';

interface Joining {
  url: string;
  token: string;
  e2eeKey?: string | null;
  video: boolean;
  isGroup: boolean;
  /** Whether the person takes part already. Until then nothing of the others is taken in. */
  isActive(): boolean;
  /** The room exists; it connects from now on. */
  onRoom(room: Room): void;
  /** At most once. */
  onError(reason: string): void;
  onTakenOver(): void;
}

export interface JoinedRoom {
  /** The person has answered. Takes back their place, if another device of theirs has it. */
  takePart(): void;
  leave(): void;
}

/** Of which the person hears by other ways, or which they wanted. */
const EXPECTED: readonly (DisconnectReason | undefined)[] = [
  DisconnectReason.CLIENT_INITIATED,
  DisconnectReason.PARTICIPANT_REMOVED,
  DisconnectReason.ROOM_DELETED,
  DisconnectReason.DUPLICATE_IDENTITY,
];
/**
 * A room admits one device of each person. Another device that is only ringing stays out after this one rejoins; one that comes
 * back within this time is where the user talks.
 */
const RIVAL_MS = 20_000;

// The client names rooms and people on the console, and takes the end of a call for a fault. Real ones come as events.
setLogLevel(LogLevel.silent);

/** The room's sound belongs to the phone, whichever call it is. */
let openRooms = 0;

/**
 * In an encrypted call, what comes unencrypted may come from anybody. In one that is not, an encrypted sound is only noise.
 */
export const isPlayable = (publication: RemoteTrackPublication, isEncryptedCall: boolean): boolean =>
  publication.isEncrypted === isEncryptedCall;

export function joinRoom(call: Joining): JoinedRoom {
  let isOver = false;
  let room: Room | undefined;
  let encryption: Awaited<ReturnType<typeof media.encrypt>> | undefined;
  let lostPlaceAt = 0;
  let hasLostPlace = false;
  let isConnecting = false;
  let hasSound = false;

  /** Not before the user answers: until then the phone rings, and both would switch its audio output. */
  async function takeSound() {
    if (hasSound || isOver || !call.isActive()) return;
    hasSound = true;
    await media.startSound(call.video);
  }

  function fail(error: unknown) {
    if (isOver) return;
    isOver = true;
    call.onError(error instanceof Error ? error.message : String(error));
  }

  async function connect() {
    isConnecting = true;
    try {
      await room!.connect(call.url, call.token, { autoSubscribe: call.isActive(), maxRetries: 3 });
    } catch (error) {
      if (!hasLostPlace) fail(error);
    } finally {
      isConnecting = false;
    }
  }

  function returnToPlace() {
    if (isOver || !hasLostPlace) return;
    hasLostPlace = false;
    connect();
  }

  function losePlace() {
    hasLostPlace = true;
    if (!call.isActive()) return;
    const isTalkedOn = Date.now() - lostPlaceAt < RIVAL_MS;
    lostPlaceAt = Date.now();
    if (!isTalkedOn) returnToPlace();
    else if (!isOver) call.onTakenOver();
  }

  async function start() {
    await takeSound();
    const prefs = callPrefs();
    const options = roomOptions(prefs, call.isGroup);
    if (call.e2eeKey) {
      encryption = await media.encrypt(call.e2eeKey, (id) => !!room?.getParticipantByIdentity(id));
      options.e2ee = encryption.options;
    }
    if (isOver) return encryption?.close();
    room = new Room(options);
    if (prefs.lowData) sendLongPackets(room);
    if (encryption) await room.setE2EEEnabled(true);
    if (isOver) return;
    const isHeard = (publication: RemoteTrackPublication) => isPlayable(publication, !!encryption);
    media.hear(room, isHeard);
    room.on(RoomEvent.TrackSubscribed, (_track, publication) => {
      if (!isHeard(publication)) publication.setSubscribed(false);
    });
    room.on(RoomEvent.Disconnected, (reason) => {
      if (reason === DisconnectReason.DUPLICATE_IDENTITY) losePlace();
      // What `connect` throws tells more.
      else if (!isConnecting && !EXPECTED.includes(reason))
        fail(`disconnected: ${(reason && DisconnectReason[reason]) ?? 'unknown'}`);
    });
    call.onRoom(room);
    await connect();
  }

  media.prepare();
  openRooms += 1;
  start().catch(fail);

  return {
    takePart() {
      takeSound().catch(() => {});
      returnToPlace();
    },
    leave() {
      isOver = true;
      openRooms -= 1;
      if (openRooms === 0) media.stopSound();
      const close = () => encryption?.close();
      if (room) room.disconnect().then(close, close);
    },
  };
}
