/** Runs a request for which the screen waits, and shows an alert if it fails. */
import { showAlert } from '@/foundation/alerts';
import type { OpenChat } from './chatState';

/** Resolves to whether the request succeeded. */
export async function attempt({ t }: Pick<OpenChat, 't'>, work: Promise<unknown>): Promise<boolean> {
  try {
    await work;
    return true;
  } catch {
    showAlert('', t.actionFailed);
    return false;
  }
}

/** For requests that change the details of the chat: also reloads the details. */
export async function changeDetails(chat: Pick<OpenChat, 't' | 'room'>, work: Promise<unknown>): Promise<boolean> {
  const isDone = await attempt(chat, work);
  if (isDone) chat.room.refreshDetails();
  return isDone;
}
