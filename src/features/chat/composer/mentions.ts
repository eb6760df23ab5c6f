/** Naming members of a group in a message: whom to offer while somebody types, and who was meant in the end. */
import { displayName } from '@/messaging/chatService';
import type { ChatMember } from '@/messaging/types';

/** Stands for the id of everybody. */
export const EVERYONE = '*';
const MOST_OFFERED = 6;
/** Above this number of members only admins can mention everybody. */
const SMALL_GROUP = 30;

/** What follows the sign at the end of the text; null when nobody is being named there. */
export function mentionQuery(text: string): string | null {
  const at = text.lastIndexOf('@');
  if (at < 0 || (at > 0 && !/\s/.test(text[at - 1]!))) return null;
  const query = text.slice(at + 1);
  return /\s/.test(query) ? null : query;
}

interface Offer {
  everyone: boolean;
  members: readonly ChatMember[];
}

/** `everyone`: how the user's language calls everybody. */
export function offerFor(query: string, members: readonly ChatMember[], myId: string, everyone: string): Offer {
  const begin = query.toLowerCase();
  const fits = (name: string) => name.toLowerCase().startsWith(begin);
  const found: ChatMember[] = [];
  for (const member of members) {
    if (found.length === MOST_OFFERED) break;
    if (member.id !== myId && fits(displayName(member))) found.push(member);
  }
  const mayCallAll = members.length <= SMALL_GROUP || members.find(({ id }) => id === myId)?.role === 'admin';
  return { everyone: members.length > 2 && mayCallAll && fits(everyone), members: found };
}

/** The text with the name in place of what was typed of it. */
export const withMention = (text: string, name: string): string => `${text.slice(0, text.lastIndexOf('@'))}@${name} `;

/**
 * The ids of those who were picked and still stand in the text. As when a message is drawn, the longest name wins: who was
 * picked and deleted again is not meant by a longer name that begins like theirs.
 */
export function mentionedIn(
  body: string,
  picked: ReadonlyMap<string, string>,
  members: readonly ChatMember[],
  myId: string,
): string[] {
  if (!picked.size) return [];
  const names = [...new Set([...picked.keys(), ...members.map(displayName)])].sort((a, b) => b.length - a.length);
  const standing = new Set<string>();
  for (let at = body.indexOf('@'); at >= 0; at = body.indexOf('@', at + 1)) {
    const name = names.find((one) => one && body.startsWith(one, at + 1));
    if (name) standing.add(name);
  }
  const ids = new Set<string>();
  for (const [name, id] of picked) {
    if (!standing.has(name)) continue;
    if (id !== EVERYONE) ids.add(id);
    else for (const member of members) if (member.id !== myId) ids.add(member.id);
  }
  return [...ids];
}
