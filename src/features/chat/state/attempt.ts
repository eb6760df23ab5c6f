/** Asks something of the backend for which the screen waits; when it fails, the user is told. */
import { showAlert } from '@/foundation/alerts';
import type { OpenChat } from './chatState';

/** Tells whether it was done. */
export async function attempt({ t }: Pick<OpenChat, 't'>, work: Promise<unknown>): Promise<boolean> {
  try {
    await work;
    return true;
  } catch {
    showAlert('', t.actionFailed);
    return false;
  }
}

/** The same for what changes the details of the chat: the screen follows it. */
export async function changeDetails(chat: Pick<OpenChat, 't' | 'room'>, work: Promise<unknown>): Promise<boolean> {
  const isDone = await attempt(chat, work);
  if (isDone) chat.room.refreshDetails();
  return isDone;
}
