/** Clients of the project's own services: as the service itself, and as the person who calls a function. */
import { createClient, type SupabaseClient, type User } from '@supabase/supabase-js';
import { Refusal } from './answers.ts';
import { needed } from './env.ts';

const auth = { persistSession: false, autoRefreshToken: false, detectSessionInUrl: false };

export const secretKey = (): string => JSON.parse(needed('SUPABASE_SECRET_KEYS')).default;

let own: SupabaseClient | undefined;
/** Past all access rules: check the caller first. */
export function service(): SupabaseClient {
  own ??= createClient(needed('SUPABASE_URL'), secretKey(), { auth });
  return own;
}

function tokenOf(req: Request): string {
  const token = req.headers.get('authorization')?.replace(/^Bearer\s+/i, '');
  if (!token) throw new Refusal(403, 'not_signed_in');
  return token;
}

/** A client in the name of whoever sent the request: enough where the database itself decides what they may do. */
export const asCaller = (req: Request): SupabaseClient =>
  createClient(needed('SUPABASE_URL'), JSON.parse(needed('SUPABASE_PUBLISHABLE_KEYS')).default, {
    auth,
    global: { headers: { Authorization: `Bearer ${tokenOf(req)}` } },
  });

/**
 * The signed-in caller, asked of the auth service, so that an ended session is refused. Status 401 means that the account
 * is gone: the app takes it for the end of a deletion whose answer was lost.
 */
export async function caller(req: Request): Promise<{ user: User; client: SupabaseClient }> {
  const token = tokenOf(req);
  const { data, error } = await service().auth.getUser(token);
  if (error?.code === 'user_not_found') throw new Refusal(401, 'no_account');
  if (!data.user) throw new Refusal(error && (error.status ?? 500) >= 500 ? 503 : 403, 'not_signed_in');
  return { user: data.user, client: asCaller(req) };
}

/** Calls a procedure that only the service may call. */
export async function ask<T>(name: string, args: Record<string, unknown>): Promise<T> {
  const { data, error } = await service().rpc(name, args);
  if (error) throw new Error(`${name}: ${error.message}`);
  return data as T;
}

/** A one-time token that signs the owner of the address in. */
export async function signInToken(email: string): Promise<string> {
  const { data, error } = await service().auth.admin.generateLink({ type: 'magiclink', email });
  if (error) throw new Error(`sign-in token: ${error.message}`);
  return data.properties.hashed_token;
}
