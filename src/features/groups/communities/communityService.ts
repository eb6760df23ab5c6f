/** Communities, which bring related groups together. Whoever is in one of its groups is in its announcements group too. */
import { noteCommunities } from '@/features/chatlist';
import { callProcedure } from '@/foundation/backend/procedure';
import { activeUid } from '@/foundation/stores/account';

export interface Community {
  /** Also the id of its announcements group. */
  id: string;
  name: string;
  description: string;
  photo_path: string | null;
  /** How many there are beside the announcements. */
  groups: number;
  /** It is the user's own. */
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

/** Null: the user is not in it, or it is gone. */
export const getCommunity = async (id: string): Promise<Community | null> =>
  (await myCommunities()).find((community) => community.id === id) ?? null;

/** Gives the id of the new community. */
export const createCommunity = (title: string, about: string) =>
  callProcedure<string>('create_community', { title, about });

export const communityGroups = (cid: string) => callProcedure<CommunityGroup[]>('community_groups', { cid });
export const addGroupToCommunity = (cid: string, conv: string) =>
  callProcedure('add_group_to_community', { cid, conv });
export const removeGroupFromCommunity = (cid: string, conv: string) =>
  callProcedure('remove_group_from_community', { cid, conv });

/** `pending`: an admin has to let the person in first. */
export const joinCommunityGroup = (cid: string, conv: string) =>
  callProcedure<{ pending: boolean }>('join_community_group', { cid, conv });
