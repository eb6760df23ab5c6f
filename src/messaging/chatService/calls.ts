/** Backend requests for calls: ringing, answering, the call log, and call links. */
import { serverNow, supabase } from '@/foundation/backend/backend';
import { callProcedure } from '@/foundation/backend/procedure';
import { cutText } from '@/foundation/text/cutText';
import { randomBytes } from '@/foundation/text/random';
import type { IsoTime } from '../types';

export interface CallRecord {
  id: string;
  conversation_id: string;
  caller: string;
  video: boolean;
  status: string;
  /** The backend ended the call because it heard no more from its phones. */
  lost?: boolean;
  /** Set if a host or the time limit ended the call. */
  ended_by?: 'host' | 'time' | null;
  /** People who joined the chat after the call began, and wait for its key. */
  newcomers?: readonly string[];
  created_at: IsoTime;
  [column: string]: unknown;
}

const RINGING_MS = 60_000;

export async function getCall(id: string): Promise<CallRecord | null> {
  const { data } = await supabase.from('calls').select('*').eq('id', id).maybeSingle<CallRecord>().throwOnError();
  return data;
}

/** The newest call that is ringing for the user, in one chat or in all. */
export async function liveCallForMe(uid: string, conv?: string | null): Promise<CallRecord | null> {
  let query = supabase
    .from('calls')
    .select('*')
    .eq('status', 'ringing')
    .neq('caller', uid)
    .gte('created_at', new Date(serverNow() - RINGING_MS).toISOString());
  if (conv) query = query.eq('conversation_id', conv);
  const { data } = await query
    .order('created_at', { ascending: false })
    .limit(1)
    .maybeSingle<CallRecord>()
    .throwOnError();
  return data;
}

/**
 * The newest call that the user can still answer, even if others have answered it. `invited_by` is set if somebody in the
 * call invited them.
 */
export const ringingCall = async () =>
  (await callProcedure<(CallRecord & { invited_by: string | null })[]>('ringing_call'))[0];

/** Whether a call that rang the user still goes on in this chat. */
export async function hasRunningCall(conv: string): Promise<boolean> {
  const running = supabase.from('calls').select('id').eq('conversation_id', conv).eq('status', 'accepted').limit(1);
  return (await running.throwOnError()).data.length > 0;
}

/** False once the user has answered or declined the call on any device. */
export const callRingsMe = (cid: string) => callProcedure('call_rings_me', { cid });

/**
 * Resolves to false if the user is in the call on another device, unless they move it here. `visit` is an id for taking part
 * on this device once.
 */
export const answerCall = (cid: string, visit?: string, moves?: boolean) =>
  callProcedure('answer_call', { cid, visit, moves });
/** Changes nothing if the user has come back since this visit, or talks on another device. */
export const finishCall = (cid: string, how: 'ended' | 'declined' | 'missed', visit?: string) =>
  callProcedure('finish_call', { cid, how, visit });
/** Ends the user's own calls in a chat that started in this period, by the server's clock in ms. */
export async function endCallsStarted(uid: string, conv: string, from: number, to: number): Promise<void> {
  const { data } = await supabase
    .from('calls')
    .select('id')
    .eq('caller', uid)
    .eq('conversation_id', conv)
    .in('status', ['ringing', 'accepted'])
    .gte('created_at', new Date(from).toISOString())
    .lte('created_at', new Date(to).toISOString())
    .throwOnError();
  await Promise.all(data.map(({ id }) => finishCall(id, 'ended')));
}
/**
 * Heartbeat, sent every 20 s during a call. Without it, the backend ends the call. Resolves to false if the user takes part
 * on another device.
 */
export const callAlive = (cid: string, visit?: string) => callProcedure('call_alive', { cid, visit });

/** Logs a diagnostic note about a call, in the background. */
export function callNote(cid: string | null | undefined, what: string): void {
  if (!cid || cid === 'new') return;
  callProcedure('call_note', { cid, what: what.slice(0, 400) }).catch(() => {});
}

export const inviteToCall = (cid: string, people: string[]) => callProcedure('invite_to_call', { cid, people });
export const hideCalls = (ids: string[]) => callProcedure('hide_calls', { ids });
/** Clears the whole call log, also the calls that were not loaded. */
export const clearCalls = () => callProcedure('clear_calls');
export const CALLS_AT_A_TIME = 200;
/** The newest calls of the log, after leaving out the first `off`. */
export const myCalls = async (off = 0) =>
  (await callProcedure<Record<string, unknown>[] | null>('my_calls', { off })) ?? [];

// Without characters that look alike, such as l and 1.
const CODE_SIGNS = 'ABCDEFGHJKLMNPQRSTUVWXYZabcdefghijkmnopqrstuvwxyz23456789';

/** Returns the code of the link. */
export async function createCallLink(video: boolean, title = ''): Promise<string> {
  const name = cutText(title, 80);
  const made = await callProcedure<unknown>('call_link_new', { p_video: video, p_title: name }).catch(() => null);
  if (typeof made === 'string') return made;
  const code = Array.from(randomBytes(12), (byte) => CODE_SIGNS[byte % CODE_SIGNS.length]).join('');
  await supabase.from('call_links').insert({ code, video, title: name }).throwOnError();
  return code;
}

export interface CallLinkInfo {
  code: string;
  title: string;
  video: boolean;
  creator_name: string;
  /** False when its creator is suspended, or when one of the two has blocked the other. */
  valid: boolean;
}

export const callLinkInfo = async (link: string): Promise<CallLinkInfo | null> =>
  (await callProcedure<CallLinkInfo[] | null>('call_link_info', { link }))?.[0] ?? null;
