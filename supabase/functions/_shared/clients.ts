/**
 * Clients for the project's own services: one that acts as the service itself, and one that acts as the caller of a
 * function.
 */
import { createClient, type SupabaseClient, type User } from '@supabase/supabase-js';
import { Refusal } from './answers.ts';
import { requiredEnv } from './env.ts';

const auth = { persistSession: false, autoRefreshToken: false, detectSessionInUrl: false };

export const secretKey = (): string => JSON.parse(requiredEnv('SUPABASE_SECRET_KEYS')).default;

let own: SupabaseClient | undefined;
/** Bypasses all access rules, so check the caller first. */
export function service(): SupabaseClient {
  own ??= createClient(requiredEnv('SUPABASE_URL'), secretKey(), { auth });
  return own;
}

function tokenOf(req: Request): string {
  const token = req.headers.get('authorization')?.replace(/^Bearer\s+/i, '');
  if (!token) throw new Refusal(403, 'not_signed_in');
  return token;
}

/** A client that acts as the sender of the request. It is enough where the database itself checks permissions. */
export const asCaller = (req: Request): SupabaseClient =>
  createClient(requiredEnv('SUPABASE_URL'), JSON.parse(requiredEnv('SUPABASE_PUBLISHABLE_KEYS')).default, {
    auth,
    global: { headers: { Authorization: `Bearer ${tokenOf(req)}` } },
  });

/**
 * The signed-in caller. The auth service checks the token, so an ended session is refused. Status 401 means that the
 * account no longer exists. The app then assumes that the deletion succeeded and its response was lost.
 */
export async function caller(req: Request): Promise<{ user: User; client: SupabaseClient }> {
  const token = tokenOf(req);
  const { data, error } = await service().auth.getUser(token);
  if (error?.code === 'user_not_found') throw new Refusal(401, 'no_account');
  if (!data.user) throw new Refusal(error && (error.status ?? 500) >= 500 ? 503 : 403, 'not_signed_in');
  return { user: data.user, client: asCaller(req) };
}

/** Calls a procedure that only the service role may call. */
export async function ask<T>(name: string, args: Record<string, unknown>): Promise<T> {
  const { data, error } = await service().rpc(name, args);
  if (error) throw new Error(`${name}: ${error.message}`);
  return data as T;
}

/** A one-time token that signs in the owner of this email address. */
export async function signInToken(email: string): Promise<string> {
  const { data, error } = await service().auth.admin.generateLink({ type: 'magiclink', email });
  if (error) throw new Error(`sign-in token: ${error.message}`);
  return data.properties.hashed_token;
}
