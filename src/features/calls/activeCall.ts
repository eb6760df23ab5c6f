/**
 * The one call that this phone takes part in, and a second one that waits meanwhile. Lives as long as the app runs: whoever
 * learns of a call asks here whether its screen was opened already.
 */
import { createStore } from '@/foundation/stores/store';

interface Slot {
  /** The screen that has the call. */
  owner: string;
  /** Null while an outgoing call has none yet, and for a call link. */
  callId: string | null;
  /** Another screen takes over: this one leaves its room and ends its call. */
  onTaken?: () => void;
}

const slot = createStore<Slot | null>(null);

/** The newest claim wins, such as that of a call answered from its notification during another one. */
export function claimActiveCall(owner: string, callId: string | null, onTaken?: () => void): void {
  const before = slot.get();
  slot.set({ owner, callId, onTaken });
  if (before && before.owner !== owner) before.onTaken?.();
}

export const ownsActiveCall = (owner: string): boolean => slot.get()?.owner === owner;

export function setActiveCallId(owner: string, callId: string | null): void {
  slot.set((held) => (held?.owner === owner && held.callId !== callId ? { ...held, callId } : held));
}

/** False when another screen has taken over: what belongs to the call in general must then go on. */
export function releaseActiveCall(owner: string): boolean {
  if (!ownsActiveCall(owner)) return false;
  slot.set(null);
  return true;
}

export const inCall = (): boolean => slot.get() !== null;
export const activeCallId = (): string | null => slot.get()?.callId ?? null;
export const onActiveCall = slot.subscribe;

const REMEMBERED_MS = 600_000;

/** When the screen of a call was opened last. */
const opened = new Map<string, number>();

export function markCallOpened(callId: string): void {
  const now = Date.now();
  opened.set(callId, now);
  for (const [id, at] of opened) if (now - at > REMEMBERED_MS) opened.delete(id);
}

export const wasCallOpened = (callId: string): boolean => opened.has(callId);

export interface IncomingCall {
  callId: string;
  conv: string;
  video: boolean;
  /** Empty when it is not known who calls. */
  name: string;
}

export interface PendingCall extends IncomingCall {
  /** The device's time at which it came. */
  at: number;
}

/** Callers give up after so long. */
export const RING_MS = 45_000;

const pending = createStore<PendingCall | null>(null);

export const pendingCall = pending.get;
export const usePendingCall = (): PendingCall | null => pending.use();

let timer: ReturnType<typeof setTimeout> | undefined;

export function setPendingCall(call: IncomingCall): void {
  clearTimeout(timer);
  timer = setTimeout(clearPendingCall, RING_MS);
  pending.set({ ...call, at: Date.now() });
}

/** Clears the waiting call if it has this id; without an id, any waiting call. */
export function clearPendingCall(callId?: string | null): void {
  if (callId && pending.get()?.callId !== callId) return;
  clearTimeout(timer);
  pending.set(null);
}
