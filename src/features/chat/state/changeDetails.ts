import { attempt } from '@/foundation/alerts';
import type { OpenChat } from './chatState';

/** Runs a request that changes the details of the chat, and reloads them. Resolves to whether it succeeded. */
export async function changeDetails(
  { t, room }: Pick<OpenChat, 't' | 'room'>,
  request: () => Promise<unknown>,
): Promise<boolean> {
  const isDone = await attempt(t, request);
  if (isDone) room.refreshDetails();
  return isDone;
}
