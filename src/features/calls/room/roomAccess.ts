/** Permissions in the room of a group call or call link. The backend decides about all of them. */
import { supabase } from '@/foundation/backend/backend';
import { callProcedure } from '@/foundation/backend/procedure';
import { refusalOf } from '../callAccess';

export interface RoomAccess {
  host: boolean;
  owner: string | null;
  /** Co-hosts. */
  hosts: string[];
  locked: boolean;
  banned: boolean;
  /** Null when the user hasn't requested admission. */
  admission: string | null;
  ended: boolean;
  joined: boolean;
  /** Whose phones still ring. Only hosts learn this. */
  ringing: string[];
}

export interface LobbyEntry {
  user_id: string;
  name: string;
}

export type HostAction =
  'mute' | 'lower_hand' | 'promote' | 'demote' | 'remove' | 'mute_all' | 'lock' | 'unlock' | 'end' | 'time_up';

const NO_ACCESS: RoomAccess = {
  host: false,
  owner: null,
  hosts: [],
  locked: false,
  banned: false,
  admission: null,
  ended: false,
  joined: false,
  ringing: [],
};

export async function roomAccess(room: string): Promise<RoomAccess> {
  const access = { ...NO_ACCESS, ...(await callProcedure<Partial<RoomAccess> | null>('call_room_access', { room })) };
  const idsOf = (value: unknown): string[] => (Array.isArray(value) ? value : []);
  return { ...access, hosts: idsOf(access.hosts), ringing: idsOf(access.ringing) };
}

/** Returns "admitted", or the reason why the user has to wait or can't join. */
export const requestAdmission = async (room: string): Promise<string> =>
  (await callProcedure<string | null>('request_call_admission', { room })) || 'waiting';

/** Takes the user out of the list of people who wait for the host. */
export const cancelAdmission = (room: string): Promise<unknown> =>
  callProcedure('request_call_admission', { room, waits: false });

export const lobby = async (room: string): Promise<LobbyEntry[]> =>
  (await callProcedure<LobbyEntry[] | null>('call_lobby', { room })) ?? [];

export const decideAdmission = (room: string, person: string, admit: boolean): Promise<void> =>
  callProcedure('decide_call_admission', { room, person, admit });

/** Returns how many people were admitted. */
export async function admitAll(room: string): Promise<number> {
  const count = await callProcedure<unknown>('admit_all_call', { room });
  return typeof count === 'number' ? count : 0;
}

export async function hostAction(room: string, action: HostAction, person?: string): Promise<void> {
  const { error } = await supabase.functions.invoke('ruzu-call-host', { body: { room, action, person } });
  if (error) throw error;
}

const REFUSALS = ['waiting', 'denied', 'none', 'locked', 'removed', 'ended'] as const;
type JoinRefusal = (typeof REFUSALS)[number] | 'other';

/** Why the backend refused access: the host's decision, or "other" for any unrelated failure. */
export async function joinRefusal(error: unknown): Promise<JoinRefusal> {
  const refusal = await refusalOf(error).catch(() => null);
  return REFUSALS.find((word) => word === refusal?.word) ?? (refusal?.status === 423 ? 'locked' : 'other');
}
