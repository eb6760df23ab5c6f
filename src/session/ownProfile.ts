/** Creates the user's profile at sign-in, and changes their name later. */
import { supabase } from '@/foundation/backend/backend';
import { withTimeout } from '@/foundation/errors';
import { phoneOf } from './phoneAccounts';
import { noteNoPin } from './pinDue';
import { remember, STEP_LIMIT, session } from './sessionState';

/** "reserved": the name could be mistaken for the service itself. */
export type NameOutcome = boolean | 'reserved';

async function rename(id: string, name: string): Promise<NameOutcome> {
  const request = supabase.from('profiles').update({ name }).eq('id', id).select('id');
  const { data, error } = await withTimeout(request, STEP_LIMIT);
  return error?.message === 'reserved_name' ? 'reserved' : !error && data.length > 0;
}

export async function saveProfile(typed: string): Promise<NameOutcome> {
  try {
    const id = session.get().accountId;
    const { data } = await withTimeout(supabase.auth.getSession(), STEP_LIMIT);
    // Uses the verified number, not the last one typed: a code may have been requested for another number meanwhile.
    const phone = phoneOf(data.session?.user.email);
    if (!id || !phone || data.session?.user.id !== id) return false;
    const row = { id, phone, name: typed.trim() };
    const { error } = await withTimeout(supabase.from('profiles').insert(row), STEP_LIMIT);
    if (error?.message === 'reserved_name') return 'reserved';
    const saved = !error || (await rename(id, row.name));
    // A new account has no PIN yet, so nothing has to wait until the backend says so.
    if (!error) noteNoPin(id);
    if (saved !== true) return saved;
    if (session.get().accountId !== id) return false;
    remember(row);
    return true;
  } catch {
    return false;
  }
}

export async function setName(typed: string): Promise<NameOutcome> {
  const { user } = session.get();
  const name = typed.trim();
  if (!user || !name) return false;
  try {
    const saved = await rename(user.id, name);
    if (saved !== true) return saved;
    if (session.get().user?.id === user.id) remember({ ...user, name });
    return true;
  } catch {
    return false;
  }
}
