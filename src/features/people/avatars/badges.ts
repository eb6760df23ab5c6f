/** Loads which badge each user has. Lists request many at once, so the requests are batched. */
import { useEffect } from 'react';
import { callProcedure } from '@/foundation/backend/procedure';
import { createStore } from '@/foundation/stores/store';
import { onNetworkBack } from '@/foundation/timing/networkBack';
import type { Dictionary } from '@/i18n/en';
import { appState } from '@/platform/appState';

export type BadgeKind = 'person' | 'business' | 'earned' | 'paid';

const FRESH_MS = 600_000;
/** How often badges on the screen are checked for their age, because a list can stay open for hours. */
const LOOK_MS = 60_000;
const COLLECT_MS = 60;
const IDS_PER_CALL = 200;
const USER_ID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i;

/** One condition for getting a badge. */
interface BadgeCheck {
  k: string;
  ok: boolean;
  have: number;
  need: number;
}

export interface BadgeStatus {
  badge: BadgeKind | null;
  since: string | null;
  expires_at: string | null;
  earned: { enabled: boolean; eligible: boolean; checks: BadgeCheck[] };
  paid: { enabled: boolean; price: number; days: number; checks: BadgeCheck[] };
}

export const badgeMyStatus = () => callProcedure<BadgeStatus>('badge_my_status');

interface Known {
  kind: BadgeKind | undefined;
  at: number;
}

const known = createStore<ReadonlyMap<string, Known>>(new Map());
const waiting = new Set<string>();
/** Ids on the screen, each with the number of components that show it. */
const shown = new Map<string, number>();
let isCollecting = false;
let lookingAgain: ReturnType<typeof setInterval> | undefined;

function want(id: string) {
  const at = known.get().get(id)?.at;
  if (at !== undefined && Date.now() - at < FRESH_MS) return;
  waiting.add(id);
  if (!isCollecting) setTimeout(lookUp, COLLECT_MS);
  isCollecting = true;
}

async function lookUp() {
  const ids = [...waiting].slice(0, IDS_PER_CALL);
  for (const id of ids) waiting.delete(id);
  isCollecting = waiting.size > 0;
  if (isCollecting) setTimeout(lookUp, COLLECT_MS);
  const rows = await callProcedure<{ user_id: string; kind: BadgeKind }[]>('badges_get', { ids }).catch(() => null);
  if (!rows) return;
  const kinds = new Map(rows.map(({ user_id, kind }) => [user_id, kind]));
  const at = Date.now();
  known.set(
    (old) => new Map([...old, ...ids.map((id): [string, Known] => [id, { kind: kinds.get(id.toLowerCase()), at }])]),
  );
}

function lookAgain() {
  if (appState.appPhase() === 'active') for (const id of shown.keys()) want(id);
}
appState.onAppPhase(lookAgain);
onNetworkBack(lookAgain);

/** Keeps showing an outdated badge until the new one arrives. */
export function useBadge(userId: string | null | undefined): BadgeKind | undefined {
  const id = userId && USER_ID.test(userId) ? userId : undefined;
  useEffect(() => {
    if (!id) return;
    if (shown.size === 0) lookingAgain = setInterval(lookAgain, LOOK_MS);
    shown.set(id, (shown.get(id) ?? 0) + 1);
    want(id);
    return () => {
      const left = shown.get(id)! - 1;
      if (left > 0) shown.set(id, left);
      else shown.delete(id);
      if (shown.size === 0) clearInterval(lookingAgain);
    };
  }, [id]);
  return known.use((all) => (id ? all.get(id)?.kind : undefined));
}

/** Reloads the badges after something that may have changed them. */
export function forgetBadges(): void {
  known.set((old) => new Map([...old].map(([id, { kind }]) => [id, { kind, at: 0 }])));
  for (const id of shown.keys()) want(id);
}

export function badgeName(kind: BadgeKind | string, t: Dictionary): string {
  if (kind === 'person') return t.bdgPerson;
  if (kind === 'business') return t.bdgBusiness;
  return kind === 'earned' ? t.bdgEarned : t.bdgPaid;
}
