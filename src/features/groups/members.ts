import { displayName } from '@/messaging/chatService';
import type { ChatDetails, ChatMember } from '@/messaging/types';

/** The user first, then the admins, then everyone else, each sorted by name. */
export function membersInOrder(members: readonly ChatMember[], myId: string, lang: string): ChatMember[] {
  const { compare } = new Intl.Collator(lang);
  const rank = ({ id, role }: ChatMember) => (id === myId ? 0 : role === 'admin' ? 1 : 2);
  return [...members].sort((a, b) => rank(a) - rank(b) || compare(displayName(a), displayName(b)));
}

interface MemberRights {
  makeAdmin: boolean;
  dismissAdmin: boolean;
  restrict: boolean;
  lift: boolean;
  remove: boolean;
}

/** What the user may do to a member. Only the creator of the group can change the creator's own role. */
export function rightsOver(member: ChatMember, { owner, me }: ChatDetails, myId: string): MemberRights {
  const mayRule = me.role === 'admin' && (member.id !== owner || myId === owner);
  const isAdmin = member.role === 'admin';
  return {
    makeAdmin: me.role === 'admin' && !isAdmin,
    dismissAdmin: mayRule && isAdmin,
    restrict: me.role === 'admin' && !isAdmin && !member.restrictedUntil,
    lift: me.role === 'admin' && !isAdmin && !!member.restrictedUntil,
    remove: mayRule,
  };
}
