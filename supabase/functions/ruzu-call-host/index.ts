/**
 * Applies what the hosts of a group call or call link decide to its media room. Phones are informed by server messages
 * on the topic "ruzu-host". Anybody in a call may report "time_up", which only has an effect if the time limit is
 * really reached.
 */
import { DataPacket_Kind, type ParticipantInfo, TrackSource } from 'livekit-server-sdk';
import { field, handler, UUID } from '../_shared/answers.ts';
import { caller } from '../_shared/clients.ts';
import { askCall, ifThere, mediaRooms } from '../_shared/rooms.ts';

const ROOM = /^(call-[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}|link-[A-Za-z0-9]{12})$/;
const ACTIONS = /^(mute|lower_hand|promote|demote|remove|mute_all|lock|unlock|end|time_up)$/;
const ON_ONE = /^(mute|lower_hand|promote|demote|remove)$/;

const openMicrophones = ({ tracks }: ParticipantInfo) =>
  tracks.filter(({ source, muted }) => source === TrackSource.MICROPHONE && !muted);

export default handler(async (body, req) => {
  const room = field(body, 'room', ROOM);
  const action = field(body, 'action', ACTIONS);
  const target = ON_ONE.test(action) ? field(body, 'person', UUID) : null;
  const person = (await caller(req)).user.id;
  const { service } = mediaRooms();
  await askCall('call_host', { person, room, action, target });

  const tell = (message: Record<string, boolean>, people?: string[]) => {
    const data = new TextEncoder().encode(JSON.stringify(message));
    const options = { topic: 'ruzu-host', destinationIdentities: people };
    return ifThere(service.sendData(room, data, DataPacket_Kind.RELIABLE, options));
  };

  /** The server also mutes the tracks itself, in case a phone ignores the message. */
  const mute = async () => {
    const present = (await ifThere(service.listParticipants(room))) ?? [];
    const loud = present.filter(
      (one) => (target ? one.identity === target : one.identity !== person) && openMicrophones(one).length > 0,
    );
    if (loud.length === 0) return;
    const people = loud.map(({ identity }) => identity);
    await Promise.all([
      tell({ mute: true }, people),
      ...loud.flatMap((one) =>
        openMicrophones(one).map(({ sid }) => ifThere(service.mutePublishedTrack(room, one.identity, sid, true))),
      ),
    ]);
  };

  switch (action) {
    case 'mute':
    case 'mute_all':
      await mute();
      break;
    case 'lower_hand':
      await tell({ lower: true }, [target!]);
      break;
    case 'promote':
    case 'demote':
      await tell({ hosts: true });
      break;
    case 'lock':
    case 'unlock':
      await tell({ locked: action === 'lock' });
      break;
    case 'remove':
      await tell({ removed: true }, [target!]);
      // This also makes the room server refuse the person's existing tokens.
      await ifThere(service.removeParticipant(room, target!));
      break;
    default:
      await tell({ ended: true });
      await ifThere(service.deleteRoom(room));
  }
  return {};
});
