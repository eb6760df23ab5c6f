/**
 * The state that notifications depend on while no screen is running. The app updates it, and it outlives the app. The keys
 * are in the phone's secure storage.
 */
import { flushPrefs, readPref, writePref } from '@/foundation/stores/prefs';
import { secureItems } from '@/platform/secureItems';

const MOST_SEEN = 500;
const KEYS_ITEM = 'ruzuvavi.phone.keys';

function readList<T>(name: string): T[] {
  try {
    const value: unknown = JSON.parse(readPref(name, '[]'));
    return Array.isArray(value) ? value : [];
  } catch {
    return [];
  }
}

/** The chat on the screen, even while the app is in the background. */
let openChat: string | null = null;
export const openChatId = () => openChat;
export function setOpenChat(conv: string | null): void {
  openChat = conv;
}

type Seen = [conv: string, time: number];
const SEEN = 'phone.seen';
const seen = () => readList<Seen>(SEEN);
/** The time in ms up to which the chat has been read on this phone. */
export const seenUpTo = (conv: string): number => seen().find(([name]) => name === conv)?.[1] ?? 0;
export function setSeen(conv: string, time: number): void {
  const others = seen().filter(([name]) => name !== conv);
  writePref(SEEN, JSON.stringify([[conv, Math.max(time, seenUpTo(conv))], ...others].slice(0, MOST_SEEN)));
}

const LOCKED = 'phone.lockedChats';
export const isChatLocked = (conv: string): boolean => readList<string>(LOCKED).includes(conv);
export const setLockedChats = (conversations: string): void => writePref(LOCKED, conversations);

type Over = [callId: string, at: number];
const OVER = 'phone.callsOver';
/** The backend's pushes for a call are delivered within this time. A later invitation to the same call has to ring again. */
const LATEST_RING_MS = 45_000;
const callsOver = () => readList<Over>(OVER).filter(([, at]) => Math.abs(Date.now() - at) < LATEST_RING_MS);
/** Calls that have recently stopped ringing. The push that ends a call may arrive before the one that starts it. */
export const isCallOver = (callId: string): boolean => callsOver().some(([id]) => id === callId);
export const noteCallOver = (callId: string): void =>
  writePref(OVER, JSON.stringify([...callsOver().filter(([id]) => id !== callId), [callId, Date.now()]]));

type Quiet = [on: boolean, from: number, to: number];
const QUIET = 'phone.quietHours';
export const setQuietHours = (...hours: Quiet): void => writePref(QUIET, JSON.stringify(hours));
export function isQuietAt(time: Date): boolean {
  const [on = false, from = 0, to = 0] = readList<Quiet[number]>(QUIET) as Partial<Quiet>;
  const now = 60 * time.getHours() + time.getMinutes();
  return on && (from <= to ? now >= from && now < to : now >= from || now < to);
}

const FULL_SCREEN = 'phone.fullScreenCalls';
export const wantsFullScreenCalls = (): boolean => readPref(FULL_SCREEN, '1') === '1';
export const setFullScreenCalls = (on: boolean): void => writePref(FULL_SCREEN, on ? '1' : '0');

export interface OwnKeys {
  userId: string;
  /** Private keys in base64, by their ids. */
  keys: Record<string, string>;
}

export function ownKeys(): OwnKeys | null {
  try {
    return JSON.parse(secureItems.get(KEYS_ITEM) ?? 'null');
  } catch {
    return null;
  }
}

export function setKeys(userId: string, keys: string): void {
  const text = `{"userId":${JSON.stringify(userId)},"keys":${keys}}`;
  if (secureItems.get(KEYS_ITEM) !== text) secureItems.set(KEYS_ITEM, text);
}

export const clearKeys = (): void => secureItems.remove(KEYS_ITEM);

const REPLIES = 'phone.replies';
/** Stores a reply that couldn't be added to the app's own queue, until the app runs again. */
export function holdReply(reply: object): void {
  writePref(REPLIES, JSON.stringify([...readList(REPLIES), reply]));
  flushPrefs();
}

export function takeReplies(): string {
  const replies = readPref(REPLIES, '') || '[]';
  if (replies !== '[]') {
    writePref(REPLIES, '');
    flushPrefs();
  }
  return replies;
}
