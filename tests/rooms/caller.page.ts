/** A participant in a call: the unmodified client library with the browser's fake camera and microphone. */
import { DisconnectReason, ExternalE2EEKeyProvider, type RemoteParticipant, Room, RoomEvent } from 'livekit-client';

export interface Choices {
  /** Key for end-to-end encryption. Without a key audio and video are unencrypted. */
  key?: string;
  voice?: boolean;
  video?: boolean;
  /** Joins without receiving any media, like a ringing phone. */
  ringing?: boolean;
  /** Sends video in two sizes, and requests the size in which the others' video is displayed. */
  sizes?: boolean;
}

export let room: Room;
/** Events of the room in `events`, and received messages in `messages`, as "awa topic: text". */
export let events: string[] = [];
export let messages: string[] = [];
/**
 * Messages sent by the server. The library also reports no sender for a person who has just left, so this checks the
 * packet.
 */
export let fromServer: string[] = [];

const nameOf = (from?: RemoteParticipant) => from?.identity ?? 'nobody';

export async function join(url: string, token: string, { key, voice, video, ringing, sizes }: Choices) {
  const keyProvider = new ExternalE2EEKeyProvider();
  if (key) await keyProvider.setKey(key);
  room = new Room({
    e2ee: key ? { keyProvider, worker: new Worker('/cipher.js') } : undefined,
    adaptiveStream: sizes,
    dynacast: sizes,
    // Low resolution and frame rate, so that a busy machine keeps up.
    videoCaptureDefaults: { resolution: { width: sizes ? 640 : 320, height: sizes ? 480 : 240, frameRate: 8 } },
    publishDefaults: { simulcast: sizes === true },
  });
  if (key) await room.setE2EEEnabled(true);
  [events, messages, fromServer] = [[], [], []];
  document.body.replaceChildren();
  room
    .on(RoomEvent.ParticipantConnected, ({ identity }) => events.push(`${identity} came`))
    .on(RoomEvent.ParticipantDisconnected, ({ identity }) => events.push(`${identity} left`))
    .on(RoomEvent.Reconnected, () => events.push('back'))
    .on(RoomEvent.Disconnected, (reason) => events.push(`over: ${DisconnectReason[reason ?? 0]}`))
    .on(RoomEvent.RoomMetadataChanged, (text) => events.push(`room: ${text}`))
    .on(RoomEvent.ParticipantAttributesChanged, (changed, { identity }) =>
      events.push(`${identity}: ${JSON.stringify(changed)}`),
    )
    .on(RoomEvent.TrackSubscribed, (track) => document.body.append(track.attach()))
    .on(RoomEvent.DataReceived, (data, from, _kind, topic) =>
      messages.push(`${nameOf(from)} ${topic}: ${new TextDecoder().decode(data)}`),
    );
  await room.connect(url, token, { autoSubscribe: !ringing });
  room.engine.on('dataPacketReceived', ({ participantIdentity, value }) => {
    if (!participantIdentity && value.case === 'user') fromServer.push(new TextDecoder().decode(value.value.payload));
  });
  await room.localParticipant.setMicrophoneEnabled(voice !== false && !ringing);
  await room.localParticipant.setCameraEnabled(video === true);
}

export async function answerCall() {
  for (const { trackPublications } of room.remoteParticipants.values()) {
    for (const publication of trackPublications.values()) publication.setSubscribed(true);
  }
  await room.localParticipant.setMicrophoneEnabled(true);
}

/** The token for reconnecting after a lost connection. */
export const reconnectToken = () => (room.engine as unknown as { token: string }).token;

export const say = (text: string, topic: string, to?: string[]) =>
  room.localParticipant.publishData(new TextEncoder().encode(text), {
    reliable: true,
    topic,
    destinationIdentities: to,
  });

export interface Received {
  encrypted: boolean;
  muted: boolean;
  packets: number;
  /** Decoded video frames, or the energy of the played audio. */
  amount: number;
}

/** Received media of all participants by name and source, such as "ben camera". */
export async function received(): Promise<Record<string, Received>> {
  const all: Record<string, Received> = {};
  for (const { identity, trackPublications } of room.remoteParticipants.values()) {
    for (const { source, isEncrypted, isMuted, track } of trackPublications.values()) {
      const stats = [...((await track?.getRTCStatsReport())?.values() ?? [])].find(
        ({ type }) => type === 'inbound-rtp',
      );
      all[`${identity} ${source}`] = {
        encrypted: isEncrypted,
        muted: isMuted,
        packets: stats?.packetsReceived ?? 0,
        amount: stats?.framesDecoded ?? stats?.totalAudioEnergy ?? 0,
      };
    }
  }
  return all;
}
