/** People nearby as the backend tells of them. */
import { callProcedure } from '@/foundation/backend/procedure';
import { toMs } from '@/i18n/times';

export interface NearbyStatus {
  enabled: boolean;
  /** When the person is hidden again, in ms; null while they are not visible. It may have passed. */
  visibleUntil: number | null;
}

export const OFF: NearbyStatus = { enabled: false, visibleUntil: null };

export interface NearbyPerson {
  id: string;
  /** The first name; may be empty. */
  name: string;
  avatar_path: string | null;
  /** "< 1 km", "1-2 km"; anything else is farther. */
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

/** Both give the end of the hour in ms, which begins with the first. */
export const nearbySet = async (cell: string) => toMs(await callProcedure<string>('nearby_set', { cell }));
export const nearbyMove = async (cell: string) => toMs(await callProcedure<string>('nearby_move', { cell }));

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
