import type { ParticipantPermission } from '@livekit/protocol';
import { proto } from './libraries.ts';
import type { Grants } from './roomToken.ts';

const sources = ['unknown', 'camera', 'microphone', 'screen_share', 'screen_share_audio'];

/**
 * The permissions that a room token gives in the room. Everything it does not mention is allowed, except for changing
 * one's own name and attributes.
 */
export function permissionOf(grants: Grants): ParticipantPermission {
  return new proto.ParticipantPermission({
    canPublish: grants.canPublish ?? true,
    canPublishData: grants.canPublishData ?? true,
    canSubscribe: grants.canSubscribe ?? true,
    canUpdateMetadata: grants.canUpdateOwnMetadata ?? false,
    hidden: grants.hidden ?? false,
    canPublishSources: grants.canPublishSources?.map((name) => Math.max(0, sources.indexOf(name))),
  });
}

export function grantsOf(permission: ParticipantPermission): Grants {
  return {
    canPublish: permission.canPublish,
    canPublishData: permission.canPublishData,
    canSubscribe: permission.canSubscribe,
    canUpdateOwnMetadata: permission.canUpdateMetadata,
    hidden: permission.hidden,
    canPublishSources: permission.canPublishSources.map((source) => sources[source] ?? 'unknown'),
  };
}
