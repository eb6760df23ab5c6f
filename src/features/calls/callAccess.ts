/**
 * Access tokens for the media rooms, from the function "livekit-token". Requesting one for a new call also creates the call
 * and rings the other phones.
 */
import { supabase } from '@/foundation/backend/backend';
import type { CallKeyEnvelope } from '@/keys/callKeys';

export interface CallPass {
  /** The id of a new call that this request created. */
  callId?: string;
  url: string;
  token: string;
  e2eeEnv?: CallKeyEnvelope;
  /** Validated by `callLimits`. */
  limits?: unknown;
  /** The title of a call link. */
  title?: string;
  video?: boolean;
}

/** The person is already in another call. */
export class BusyError extends Error {
  constructor() {
    super('busy');
  }
}

/** The group is already in this call, which the user can join. */
export class RunningCallError extends Error {
  constructor(
    readonly callId: string,
    readonly video: boolean,
  ) {
    super('running');
  }
}

export class CallLimitError extends Error {
  readonly kind: 'call_time_limit' | 'call_full';
  constructor(kind: CallLimitError['kind']) {
    super(kind);
    this.kind = kind;
  }
}

/** The function's error code. Reads a clone of the response, so that others can still read the body. */
export async function refusalOf(error: unknown): Promise<{ status: number; word: string } | null> {
  const answer = (error as { context?: Partial<Response> } | null)?.context;
  if (!answer?.status || !answer.clone) return null;
  const body = await answer
    .clone()
    .json()
    .catch(() => null);
  return { status: answer.status, word: typeof body?.error === 'string' ? body.error : '' };
}

export async function limitRefusal(error: unknown): Promise<CallLimitError | null> {
  if (error instanceof CallLimitError) return error;
  const refusal = await refusalOf(error).catch(() => null);
  if (refusal?.status !== 403) return null;
  const { word } = refusal;
  return word === 'call_time_limit' || word === 'call_full' ? new CallLimitError(word) : null;
}

type Answer = Partial<CallPass> & { running?: string };

/** For requests that can be repeated: a network that has lost one never answers it. */
const REPEATED_AFTER_MS = 12_000;

async function request(body: object, timeout?: number): Promise<Answer> {
  const { data, error } = await supabase.functions.invoke<Answer>('livekit-token', { body, timeout });
  if (error) throw error;
  return data ?? {};
}

async function requestAccess(body: object, timeout?: number): Promise<CallPass> {
  const access = await request(body, timeout).catch(async (error) => {
    if (error?.context?.status === 409) throw new BusyError();
    throw (await limitRefusal(error)) ?? error;
  });
  if (access.running) throw new RunningCallError(access.running, access.video === true);
  if (!access.token || !access.url) throw new Error('no token');
  return access as CallPass;
}

export const startCallWithPass = (conv: string, video: boolean, env?: CallKeyEnvelope): Promise<CallPass> =>
  requestAccess({ action: 'start', conv, video, env });

export const callToken = (callId: string): Promise<CallPass> => requestAccess({ callId }, REPEATED_AFTER_MS);

/** Throws the function's own error, which callers read for the host's decision. */
export async function linkToken(code: string): Promise<CallPass> {
  const access = await request({ action: 'link', code }, REPEATED_AFTER_MS);
  if (!access.token) throw new Error('no token');
  return access as CallPass;
}

const WARM_FOR_MS = 240_000;
let warmedAt = 0;

/** Avoids a cold start: opening a chat wakes the function up, so that a call from there starts faster. */
export function warmCalls(): void {
  const now = Date.now();
  if (now - warmedAt < WARM_FOR_MS) return;
  warmedAt = now;
  request({ action: 'ping' }).catch(() => {});
}
