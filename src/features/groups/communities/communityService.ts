/** Communities bring related groups together. Members of any of the groups are also in the announcements group. */
import { noteCommunities } from '@/features/chatlist';
import { callProcedure } from '@/foundation/backend/procedure';
import { activeUid } from '@/foundation/stores/account';
import { newId } from '@/foundation/text/ids';

export interface Community {
  /** Also the id of its announcements group. */
  id: string;
  name: string;
  description: string;
  photo_path: string | null;
  /** Number of groups, without the announcements. */
  groups: number;
  /** Whether the community belongs to the user. */
  owner: boolean;
}

export interface CommunityGroup {
  conversation_id: string;
  title: string | null;
  photo_path: string | null;
  member_count: number;
  is_announce: boolean;
  is_member: boolean;
}

export async function myCommunities(): Promise<Community[]> {
  const uid = activeUid();
  const communities = await callProcedure<Community[]>('my_communities');
  if (uid) noteCommunities(uid, communities.length);
  return communities;
}

/** Null if the user is not in the community, or if it is gone. */
export const getCommunity = async (id: string): Promise<Community | null> =>
  (await myCommunities()).find((community) => community.id === id) ?? null;

/** The backend gives all communities ids that begin like this. */
export const newCommunityId = () => `ffffffff${newId().slice(8)}`;

/** Resolves to the id of the new community. With the same `new_id`, a retry creates no second one. */
export const createCommunity = (title: string, about: string, new_id: string) =>
  callProcedure('create_community', { title, about, new_id });

export const communityGroups = (cid: string) => callProcedure<CommunityGroup[]>('community_groups', { cid });
export const addGroupToCommunity = (cid: string, conv: string) =>
  callProcedure('add_group_to_community', { cid, conv });
export const removeGroupFromCommunity = (cid: string, conv: string) =>
  callProcedure('remove_group_from_community', { cid, conv });

/** `pending` is true if an admin must approve the request first. */
export const joinCommunityGroup = (cid: string, conv: string) =>
  callProcedure<{ pending: boolean }>('join_community_group', { cid, conv });
