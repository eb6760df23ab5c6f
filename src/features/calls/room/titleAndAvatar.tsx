import type { RemoteParticipant } from 'livekit-client';
import { Avatar } from '@/features/people';
import { listed } from '@/i18n/listed';
import type { CallRoomProps } from '../roomTypes';

type Parties = Pick<CallRoomProps, 'isGroup' | 'partnerId' | 'title' | 'avatar'>;
type Present = Pick<RemoteParticipant, 'identity' | 'name'> & { trackPublications: { size: number } };

/**
 * The title and avatar of a call. Others can join a call of two, and the person whom it was with can leave it. Phones that
 * only ring are in the room too, but send nothing. Who was invited from outside the chat has no partner.
 */
export function titleAndAvatarOf(
  { isGroup, partnerId, title, avatar }: Parties,
  others: readonly Present[],
  lang: string,
) {
  const isPartner = ({ identity }: Present) => identity === partnerId;
  const here = others.filter((one) => isPartner(one) || one.trackPublications.size > 0);
  const [first] = here;
  if (isGroup || !first || (here.length === 1 && isPartner(first))) return { title, avatar };
  return {
    title: listed(
      here.map((one) => (isPartner(one) ? title : one.name || '…')),
      lang,
    ),
    avatar: here.some(isPartner) ? avatar : <Avatar size={120} id={first.identity} name={first.name ?? ''} />,
  };
}
