/*
 * Carries out one signalling message from a client by switching on its case. The work goes to the
 * person, their room or a track, and direct replies return through the same person's signals.
 * Requests that name an unknown track are dropped without a reply.
 */
import type { SignalRequest } from '@livekit/protocol';
import { proto } from './libraries.ts';
import type { Person } from './person.ts';

/** Handles a request from a client's socket. `host` is the host name by which the client reached this server. */
export function answerRequest(person: Person, { message }: SignalRequest, host: string | undefined) {
  switch (message.case) {
    case 'offer':
      person.signals.send({ case: 'answer', value: person.sections.answer(message.value, host) });
      break;
    case 'addTrack':
      person.publish(message.value);
      break;
    case 'mute': {
      // Looks only among the sender's own tracks, so nobody can mute somebody else's.
      const track = person.tracks.get(message.value.sid);
      if (!track) break;
      // Must be cleared here, because `setMuted` returns early when the state is unchanged.
      track.isSilenced = false;
      person.room.setMuted(person, track, message.value.muted);
      break;
    }
    case 'subscription': {
      const { trackSids, participantTracks, subscribe } = message.value;
      // Sids can arrive in two lists; the set merges them and drops duplicates.
      const sids = new Set([...trackSids, ...participantTracks.flatMap((one) => one.trackSids)]);
      for (const other of person.room.others(person)) {
        for (const track of other.tracks.values()) {
          if (!sids.has(track.info.sid) || !other.isVisible) continue;
          if (subscribe) person.subscribe(track);
          else person.unsubscribe(track);
        }
      }
      break;
    }
    case 'trackSetting':
      for (const sid of message.value.trackSids) {
        const subscribed = person.subscriptions.get(sid);
        // -1 lies below the lowest resolution, 0. Otherwise, with layers 320, 640 and 1280 wide, a
        // view 600 wide gets 1, the smallest that fills it.
        subscribed?.choose(message.value.disabled ? -1 : subscribed.track.sizeFor(message.value));
      }
      break;
    case 'updateMetadata': {
      const { requestId, name, metadata, attributes } = message.value;
      const { OK, NOT_ALLOWED, LIMIT_EXCEEDED } = proto.RequestResponse_Reason;
      const isAllowed = person.permission.canUpdateMetadata;
      // `describe` runs only with permission, so a refused request changes nothing.
      const reason = !isAllowed ? NOT_ALLOWED : person.describe({ name, metadata, attributes }) ? OK : LIMIT_EXCEEDED;
      person.signals.send({ case: 'requestResponse', value: new proto.RequestResponse({ requestId, reason }) });
      break;
    }
    case 'leave':
      person.room.remove(person, proto.DisconnectReason.CLIENT_INITIATED);
      break;
    case 'pingReq':
      // Echoing the client's timestamp lets it measure the round trip by its own clock.
      person.signals.send({
        case: 'pongResp',
        value: new proto.Pong({ lastPingTimestamp: message.value.timestamp, timestamp: BigInt(Date.now()) }),
      });
      break;
    // Other requests need no action: the client's addresses show in its packets, and its state is kept while it is
    // disconnected.
    default:
  }
}
