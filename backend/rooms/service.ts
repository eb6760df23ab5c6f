import type { JsonValue } from '@bufbuild/protobuf';
import { proto } from './libraries.ts';
import type { Rooms } from './rooms.ts';
import type { Grants } from './roomToken.ts';

/** Why a function's request failed, with a code that its library knows. */
export class Failure extends Error {
  constructor(
    readonly status: number,
    readonly code: string,
    message: string,
  ) {
    super(message);
  }
}

interface Answer {
  toJson(): JsonValue;
}

/** Rejects the request unless its room token grants this right. */
const allowed = (is: boolean | undefined) => {
  if (!is) throw new Failure(403, 'permission_denied', 'permissions denied');
};

function readAs<T>(type: { fromJson(json: JsonValue, options: object): T }, body: JsonValue): T {
  try {
    return type.fromJson(body, { ignoreUnknownFields: true });
  } catch {
    throw new Failure(400, 'malformed', 'the body does not fit the method');
  }
}

/** Maximum size of sent data. Together with its topic it must fit into one message. */
const MAX_DATA = 60_000;

/** The API with which functions manage the rooms. */
export function serve(rooms: Rooms, grants: Grants, method: string, body: JsonValue): Answer {
  const find = (name: string) => {
    allowed(grants.roomAdmin && grants.room === name);
    const room = rooms.all.get(name);
    if (!room) throw new Failure(404, 'not_found', 'requested room does not exist');
    return room;
  };
  const findPerson = (room: string, identity: string) => {
    const person = find(room).people.get(identity);
    if (!person) throw new Failure(404, 'not_found', 'participant does not exist');
    return person;
  };

  switch (method) {
    case 'CreateRoom': {
      allowed(grants.roomCreate);
      const request = readAs(proto.CreateRoomRequest, body);
      if (!request.name) throw new Failure(400, 'invalid_argument', 'a room needs a name');
      return rooms.open(request.name, request).info;
    }
    case 'ListRooms': {
      allowed(grants.roomList);
      const { names } = readAs(proto.ListRoomsRequest, body);
      const found = [...rooms.all.values()].filter(({ name }) => names.length === 0 || names.includes(name));
      return new proto.ListRoomsResponse({ rooms: found.map(({ info }) => info) });
    }
    case 'DeleteRoom': {
      allowed(grants.roomCreate);
      const { room } = readAs(proto.DeleteRoomRequest, body);
      if (!rooms.remove(room)) throw new Failure(404, 'not_found', 'requested room does not exist');
      return new proto.DeleteRoomResponse();
    }
    case 'UpdateRoomMetadata': {
      const { room: name, metadata } = readAs(proto.UpdateRoomMetadataRequest, body);
      const room = find(name);
      room.update(metadata);
      return room.info;
    }
    case 'ListParticipants': {
      const { room } = readAs(proto.ListParticipantsRequest, body);
      const people = [...find(room).people.values()];
      return new proto.ListParticipantsResponse({ participants: people.map((person) => person.info()) });
    }
    case 'GetParticipant': {
      const { room, identity } = readAs(proto.RoomParticipantIdentity, body);
      return findPerson(room, identity).info();
    }
    case 'RemoveParticipant': {
      const { room, identity, revokeTokenTs } = readAs(proto.RoomParticipantIdentity, body);
      allowed(grants.roomAdmin && grants.room === room);
      // This also applies to people who are disconnected right now, because they could come back. The time in a room token
      // is in whole seconds, so adding one covers tokens from the current second.
      rooms.removals.add(room, identity, Number(revokeTokenTs) || Math.floor(Date.now() / 1000) + 1);
      const person = findPerson(room, identity);
      person.room.remove(person, proto.DisconnectReason.PARTICIPANT_REMOVED);
      return new proto.RemoveParticipantResponse();
    }
    case 'UpdateParticipant': {
      const request = readAs(proto.UpdateParticipantRequest, body);
      const { room, identity, name, metadata, attributes, permission } = request;
      const person = findPerson(room, identity);
      // Empty fields stay unchanged.
      const changes = { name: name || undefined, metadata: metadata || undefined, attributes };
      if (!person.describe(changes)) throw new Failure(400, 'invalid_argument', 'that is too long');
      if (permission) person.permit(permission);
      return person.info();
    }
    case 'MutePublishedTrack': {
      const { room, identity, trackSid, muted } = readAs(proto.MuteRoomTrackRequest, body);
      const person = findPerson(room, identity);
      const track = person.tracks.get(trackSid);
      if (!track) throw new Failure(404, 'not_found', 'track is not found');
      // Others can mute a person, but never switch on their microphone or camera.
      if (!muted) throw new Failure(400, 'failed_precondition', 'remote unmute not enabled');
      person.mute(track);
      return new proto.MuteRoomTrackResponse({ track: track.info });
    }
    case 'SendData': {
      const request = readAs(proto.SendDataRequest, body);
      const { data: payload, topic, nonce, kind, destinationIdentities, destinationSids } = request;
      const room = find(request.room);
      if (payload.length > MAX_DATA) throw new Failure(400, 'invalid_argument', 'that is too long');
      // The packet has no sender, which is how clients recognise messages from the server.
      const packet = new proto.DataPacket({
        kind,
        destinationIdentities,
        value: { case: 'user', value: new proto.UserPacket({ payload, topic, nonce }) },
      });
      const isReliable = kind === proto.DataPacket_Kind.RELIABLE;
      room.post(packet, isReliable, room.people.values(), destinationIdentities, destinationSids);
      return new proto.SendDataResponse();
    }
    default:
      throw new Failure(404, 'bad_route', `no handler for ${method}`);
  }
}
