/** Calls as the backend records them: who rings, who answered, the log, and links to join by. */
import { serverNow, supabase } from '@/foundation/backend/backend';
import { callProcedure } from '@/foundation/backend/procedure';
import { randomBytes } from '@/foundation/text/random';
import type { IsoTime } from '../types';

export interface CallRecord {
  id: string;
  conversation_id: string;
  caller: string;
  video: boolean;
  status: string;
  created_at: IsoTime;
  [column: string]: unknown;
}

const RINGING_MS = 60_000;

export async function getCall(id: string): Promise<CallRecord | null> {
  const { data } = await supabase.from('calls').select('*').eq('id', id).maybeSingle<CallRecord>().throwOnError();
  return data;
}

/** The newest call that rings for the user now, of one chat or of any. */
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

export const answerCall = (cid: string) => callProcedure('answer_call', { cid });
export const finishCall = (cid: string, how: 'ended' | 'declined' | 'missed') =>
  callProcedure('finish_call', { cid, how });
/** Every 20 s during a call, so that one whose phones all vanished ends. */
export const callAlive = (cid: string) => callProcedure('call_alive', { cid });

/** Leaves a trace for finding out why a call went wrong; nobody waits for it. */
export function callNote(cid: string | null | undefined, what: string): void {
  if (!cid || cid === 'new') return;
  callProcedure('call_note', { cid, what: what.slice(0, 400) }).catch(() => {});
}

export const inviteToCall = (cid: string, people: string[]) => callProcedure('invite_to_call', { cid, people });
export const hideCalls = (ids: string[]) => callProcedure('hide_calls', { ids });
export const myCalls = async () => (await callProcedure<Record<string, unknown>[] | null>('my_calls')) ?? [];

// No signs that are taken for one another.
const CODE_SIGNS = 'ABCDEFGHJKLMNPQRSTUVWXYZabcdefghijkmnopqrstuvwxyz23456789';

/** Gives the code of the link. */
export async function createCallLink(video: boolean, title = ''): Promise<string> {
  const name = title.slice(0, 80);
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
  /** False when its maker left, or wants no call with the user. */
  valid: boolean;
}

export const callLinkInfo = async (link: string): Promise<CallLinkInfo | null> =>
  (await callProcedure<CallLinkInfo[] | null>('call_link_info', { link }))?.[0] ?? null;
