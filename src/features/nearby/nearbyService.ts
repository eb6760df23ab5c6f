/** The backend's procedures for people nearby. */
import { callProcedure } from '@/foundation/backend/procedure';
import { toMs } from '@/i18n/times';

export interface NearbyStatus {
  enabled: boolean;
  /** When the user is hidden again, in ms; may be in the past. Null while the user isn't visible. */
  visibleUntil: number | null;
}

export const OFF: NearbyStatus = { enabled: false, visibleUntil: null };

export interface NearbyPerson {
  id: string;
  /** The first name; may be empty. */
  name: string;
  avatar_path: string | null;
  /** "< 1 km" or "1-2 km". Any other value means farther away. */
  band: string;
}

export async function nearbyStatus(): Promise<NearbyStatus> {
  const [row] = await callProcedure<{ enabled: boolean; visible_until: string | null }[]>('nearby_status');
  if (!row) return OFF;
  const until = toMs(row.visible_until ?? '');
  return { enabled: row.enabled, visibleUntil: Number.isNaN(until) ? null : until };
}

export const nearbyEnable = (adult: boolean) => callProcedure('nearby_enable', { adult });
export const nearbyDisable = () => callProcedure('nearby_disable');
export const nearbyOff = () => callProcedure('nearby_off');
export const nearbyHide = (target: string) => callProcedure('nearby_hide', { target });
export const nearbyList = () => callProcedure<NearbyPerson[]>('nearby_list');

/** Both return the end of the visible hour in ms. `nearbySet` starts the hour. */
export const nearbySet = async (cell: string) => toMs(await callProcedure('nearby_set', { cell }));
export const nearbyMove = async (cell: string) => toMs(await callProcedure('nearby_move', { cell }));

const PROBLEMS = [
  ['nearby_rate_limited', 'rate'],
  ['nearby_disabled', 'disabled'],
  ['nearby_not_visible', 'notVisible'],
  ['nearby_new_account', 'newAccount'],
  ['nearby_not_allowed', 'notAllowed'],
  ['nearby_adult_required', 'notAllowed'],
] as const;

export function nearbyProblem(error: unknown): (typeof PROBLEMS)[number][1] | 'other' {
  const message = String((error as Error | null)?.message);
  return PROBLEMS.find(([sign]) => message.includes(sign))?.[1] ?? 'other';
}
