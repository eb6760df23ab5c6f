/** Sends messages through the app's own services in a blank page, for tests that need many messages quickly. */

import { supabase } from '@/foundation/backend/backend';
import { callProcedure } from '@/foundation/backend/procedure';
import { setActiveUid } from '@/foundation/stores/account';
import { newId } from '@/foundation/text/ids';
import { lockMessage } from '@/keys/envelopes';
import { setupKeys } from '@/keys/keyRing';
import { secureItems } from '@/platform/secureItems';
import { requestCode, verifyCode } from '@/session/codeSignIn';
import { saveProfile } from '@/session/ownProfile';
import { session } from '@/session/sessionState';

/** Creates an account for this page. */
export async function signUp(name: string): Promise<{ id: string; phone: string }> {
  // Opens the secure storage before anything else; the key setup further down comes after it.
  await secureItems.open();
  // Takes seven digits after "0." of a random number, so 0.4821937561 gives 4821937 and the phone
  // number +237674821937. Calls therefore rarely meet an account that already exists.
  await requestCode(`+23767${String(Math.random()).slice(2, 9)}`);
  await verifyCode('123456');
  await saveProfile(name);
  const { accountId: id, user } = session.get();
  // The account counts as made only once the session holds both an ID and a user and the keys are
  // set up; otherwise the test stops here instead of at its first message.
  if (!id || !user || (await setupKeys(id)) !== 'ok') throw new Error('No account could be made');
  setActiveUid(id);
  return { id, phone: user.phone };
}

export const startChat = (other: string): Promise<string> => callProcedure('start_direct_chat', { other });

export const newGroup = (title: string, members: readonly string[]): Promise<string> =>
  callProcedure('create_group', { title, members });

/** Sends the texts in this order and returns their IDs. */
export async function write(conv: string, texts: readonly string[], replyTo?: string): Promise<string[]> {
  const rows = [];
  for (const text of texts) {
    // Each text is encrypted before the next one starts, so the rows, and the IDs returned at the
    // end, keep the order of `texts`.
    const body = await lockMessage(conv, { b: text, m: {} });
    rows.push({ id: newId(), conversation_id: conv, body, kind: 'text', meta: { e2e: 1 }, reply_to: replyTo });
  }
  // All rows go out in one request. Supabase reports a failure in its result, so without
  // `throwOnError` the IDs of unsent messages would be returned.
  await supabase.from('messages').insert(rows).throwOnError();
  return rows.map(({ id }) => id);
}

export const react = (message: string, emoji: string): Promise<unknown> =>
  callProcedure('react', { mid: message, emoji });
