/**
 * What decides over notifications while no screen runs: the app hands it over as it changes, and it outlives the app. The keys
 * lie in the phone's secure store.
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

/** The chat on the screen, also while the app is not in front. */
let openChat: string | null = null;
export const openChatId = () => openChat;
export function setOpenChat(conv: string | null): void {
  openChat = conv;
}

type Seen = [conv: string, time: number];
const SEEN = 'phone.seen';
const seen = () => readList<Seen>(SEEN);
/** Up to which time, in ms, the chat was read on this phone. */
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
/** The backend's pushes for a call are worth delivering for so long. Somebody who is asked in again after that is to hear it. */
const LATEST_RING_MS = 45_000;
const callsOver = () => readList<Over>(OVER).filter(([, at]) => Math.abs(Date.now() - at) < LATEST_RING_MS);
/** Calls that stopped ringing lately: the push that ends one may overtake the one that starts it. */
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
/** Keeps a reply that could not be handed to the app's own queue until the app runs again. */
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
