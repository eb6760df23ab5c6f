/** Creates the user's profile at sign-in, and changes their name later. */
import { supabase } from '@/foundation/backend/backend';
import { withTimeout } from '@/foundation/errors';
import { phoneOf } from './phoneAccounts';
import { remember, STEP_LIMIT, session } from './sessionState';

async function rename(id: string, name: string): Promise<boolean> {
  const request = supabase.from('profiles').update({ name }).eq('id', id).select('id');
  const { data, error } = await withTimeout(request, STEP_LIMIT);
  return !error && data.length > 0;
}

export async function saveProfile(typed: string): Promise<boolean> {
  try {
    const id = session.get().accountId;
    const { data } = await withTimeout(supabase.auth.getSession(), STEP_LIMIT);
    // Uses the verified number, not the last one typed: a code may have been requested for another number meanwhile.
    const phone = phoneOf(data.session?.user.email);
    if (!id || !phone || data.session?.user.id !== id) return false;
    const row = { id, phone, name: typed.trim() };
    const { error } = await withTimeout(supabase.from('profiles').insert(row), STEP_LIMIT);
    if (error && !(await rename(id, row.name))) return false;
    if (session.get().accountId !== id) return false;
    remember(row);
    return true;
  } catch {
    return false;
  }
}

export async function setName(typed: string): Promise<boolean> {
  const { user } = session.get();
  const name = typed.trim();
  if (!user || !name) return false;
  try {
    if (!(await rename(user.id, name))) return false;
    if (session.get().user?.id === user.id) remember({ ...user, name });
    return true;
  } catch {
    return false;
  }
}
