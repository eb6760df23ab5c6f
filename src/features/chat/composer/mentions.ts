/** Mentions of group members: whom to suggest while the user types, and who is mentioned in the final text. */
import { displayName } from '@/messaging/chatService';
import type { ChatMember } from '@/messaging/types';

/** The id that stands for everyone in the group. */
export const EVERYONE = '*';
const MOST_OFFERED = 6;
/** Above this number of members only admins can mention everybody. */
const SMALL_GROUP = 30;

/** The text after an "@" at the end of the message; null if no name is being typed there. */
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

/** `everyone` is the word for everyone in the user's language. */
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

/** Replaces the partly typed name with the whole name. */
export const withMention = (text: string, name: string): string => `${text.slice(0, text.lastIndexOf('@'))}@${name} `;

/**
 * Ids of the picked members who are still mentioned in the text. The longest name wins, as in the rendered message: if
 * the user picked "Ann" and then typed "Anna", Ann is not mentioned.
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
