/** Finds a person who is not among the contacts yet. */
import { type FoundPerson, findByUsername, findUserByPhone, myUsername } from '@/messaging/chatService';

export type Found = { kind: 'found'; person: FoundPerson; username?: string } | { kind: 'none' } | { kind: 'self' };

export async function findByNumber(phone: string): Promise<Found> {
  const person = await findUserByPhone(phone);
  return person ? { kind: 'found', person } : { kind: 'none' };
}

export async function findByName(username: string): Promise<Found> {
  const row = await findByUsername(username);
  if (row) return { kind: 'found', person: { id: row.id, name: row.name, phone: '' }, username: row.username };
  // The search never returns the user's own account.
  const own = await myUsername().catch(() => null);
  return { kind: own === username.toLowerCase() ? 'self' : 'none' };
}
