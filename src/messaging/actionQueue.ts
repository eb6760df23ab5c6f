/**
 * Reactions, votes, stars, read marks and what is hidden or deleted: sent at once, or kept until the network is back. Also
 * owns the app's word on whether the phone is offline.
 */
import { serverNow } from '@/foundation/backend/backend';
import { callProcedure } from '@/foundation/backend/procedure';
import { isBusyError, isOfflineError, logFailure } from '@/foundation/errors';
import { createListeners } from '@/foundation/stores/listeners';
import { onSignOut } from '@/foundation/stores/signOutSteps';
import { createStore } from '@/foundation/stores/store';
import { removeFiles } from '@/media/upload';
import { appState } from '@/platform/appState';
import { claims } from '@/platform/claims';
import { network } from '@/platform/network';
import {
  deleteForEveryone,
  hideMessages,
  loadMessagesByIds,
  react,
  starMessages,
  unstarMessages,
  votePoll,
} from './messageService';
import { tellNotDeleted } from './notDeletedAlert';
import { isPassing } from './outbox/outboxRules';
import { ownerNow, signedInUser } from './sender';
import { createStoredQueue } from './storedQueue';
import type { IsoTime, Message } from './types';

type ChatAction =
  | { kind: 'react'; args: { mid: string; emoji: string } }
  | { kind: 'vote'; args: { mid: string; options: number[] } }
  | { kind: 'hide'; args: { ids: string[] } }
  /** For everyone. `files`: its stored media, the first one in so many parts. */
  | { kind: 'delete'; args: { mid: string; files?: string[]; parts?: number } }
  | { kind: 'star'; args: { mid: string; conv: string; on: boolean } }
  /** `upto` is the time of the newest message that was seen. */
  | { kind: 'read'; args: { conv: string; upto?: IsoTime } };

type QueuedAction = ChatAction & {
  /** Names what the action is about: a newer one on the same thing takes its place. */
  key: string;
  at: number;
  uid: string;
};

const AFTER_RECONNECT_MS = 300;
const RETRY_MS = 30_000;
/** A backend in trouble is asked so long; then the action gives way to those behind it. */
const PATIENCE_MS = 86_400_000;

// Offline ------------------------------------------------------------------------------------------------------------

const offline = createStore(!network.isOnline());
export const isOffline = offline.get;
export const useOffline = (): boolean => offline.use();
export const onOffline = (listener: (isOffline: boolean) => void): (() => void) =>
  offline.subscribe(() => listener(offline.get()));

const isTrouble = (error: unknown): boolean => isBusyError(error) || isPassing(error);

/** Tells a lost network from a refusal. */
export const looksOffline = (error: unknown): boolean => isOffline() || isOfflineError(error);

// The queue ----------------------------------------------------------------------------------------------------------

/** The oldest first. */
let queue: QueuedAction[] = [];

/** Who hid them, by message. The backend's pages may still hold them: it hears of them late, or has answered before. */
const hidden = new Map<string, string>();
/** Whether this user has just deleted this message for themselves. */
export const isHidden = (id: string, uid: string): boolean => hidden.get(id) === uid;
const idsHiddenBy = (action: ChatAction) => (action.kind === 'hide' ? action.args.ids : []);

/** When each message was deleted for everyone, and by whom. The backend may learn it much later. */
const deleted = new Map<string, { uid: string; at: IsoTime }>();
/** When this user deleted this message for everyone, if that was lately. */
export function deletedAt(id: string, uid: string): IsoTime | undefined {
  const found = deleted.get(id);
  return found?.uid === uid ? found.at : undefined;
}

const undeletedListeners = createListeners<[message: Message]>();
/** Called with a message that was to be deleted for everyone, which the backend refused. */
export const onUndeleted = undeletedListeners.add;

function noteGone(action: ChatAction, uid: string, at: number): void {
  for (const id of idsHiddenBy(action)) hidden.set(id, uid);
  if (action.kind !== 'delete') return;
  deleted.set(action.args.mid, { uid, at: new Date(at + serverNow() - Date.now()).toISOString() });
}

const hiddenListeners = createListeners<[]>();
/** Called when the backend has hidden messages, of which the live feed tells nothing. */
export const onHidden = hiddenListeners.add;

const stored = createStoredQueue<QueuedAction>('ruzuvavi.actions.v1', {
  items: () => queue,
  take(found) {
    for (const action of found) {
      limitRead(action);
      noteGone(action, action.uid, action.at);
    }
    const keys = new Set(queue.map(({ key }) => key));
    queue = [...found.filter(({ key }) => !keys.has(key)), ...queue].sort((a, b) => a.at - b.at);
  },
});

function remove(action: QueuedAction): void {
  if (!queue.includes(action)) return;
  queue = queue.filter((other) => other !== action);
  stored.save();
}

function keyOf({ kind, args }: ChatAction): string {
  if (kind === 'read') return `read:${args.conv}`;
  if (kind === 'hide') return `hide:${[...args.ids].sort().join(',')}`;
  return `${kind}:${args.mid}`;
}

async function perform(action: ChatAction): Promise<void> {
  switch (action.kind) {
    case 'react':
      return react(action.args.mid, action.args.emoji);
    case 'vote':
      return votePoll(action.args.mid, action.args.options);
    case 'hide':
      return hideMessages(action.args.ids).then(() => hiddenListeners.emit());
    case 'delete':
      return takeBack(action.args);
    case 'star': {
      const { mid, conv, on } = action.args;
      return on ? starMessages([{ id: mid, conversation_id: conv }]) : unstarMessages([mid]);
    }
    case 'read': {
      const { conv, upto } = action.args;
      return upto ? callProcedure('mark_read_upto', { conv, upto }) : callProcedure('mark_read', { conv });
    }
    default:
      // From a newer version of the app.
      return action satisfies never;
  }
}

async function takeBack({ mid, files = [], parts }: Extract<ChatAction, { kind: 'delete' }>['args']): Promise<void> {
  try {
    await deleteForEveryone(mid);
  } catch (error) {
    if (looksOffline(error) || isTrouble(error)) throw error;
    // It may be gone in another way: expired, or deleted by an admin.
    const [message] = await loadMessagesByIds([mid]);
    if (message && message.kind !== 'deleted') {
      deleted.delete(mid);
      undeletedListeners.emit(message);
      throw error;
    }
  }
  removeFiles(files, parts).catch(() => {});
}

/** For an action that is sent later: what arrives until then was not seen when the user marked the chat as read. */
function limitRead(action: QueuedAction): void {
  if (action.kind !== 'read') return;
  action.args = { upto: new Date(action.at + serverNow() - Date.now()).toISOString(), ...action.args };
}

function keep(action: QueuedAction): Promise<void> {
  limitRead(action);
  return stored.save();
}

const running = new Map<string, { action: QueuedAction; isDone: Promise<boolean> }>();

/** False: it stays in the queue. Rejects when it was refused. */
function deliver(action: QueuedAction): Promise<boolean> {
  const before = running.get(action.key);
  if (before?.action === action) return before.isDone;
  const isDone = sendAfter(before?.isDone, action).finally(() => {
    if (running.get(action.key)?.action === action) running.delete(action.key);
  });
  running.set(action.key, { action, isDone });
  return isDone;
}

async function sendAfter(before: Promise<unknown> | undefined, action: QueuedAction): Promise<boolean> {
  // Of two actions on the same thing the newer must reach the backend last.
  await before?.catch(() => {});
  if (!queue.includes(action)) return true;
  try {
    await perform(action);
  } catch (error) {
    if (looksOffline(error) || (isTrouble(error) && Date.now() - action.at < PATIENCE_MS)) {
      keep(action);
      flushLater();
      return false;
    }
    remove(action);
    for (const id of idsHiddenBy(action)) hidden.delete(id);
    throw error;
  }
  remove(action);
  return true;
}

/** Ends when the action was sent or will be; rejects when the backend refuses it. */
export async function queueOr(action: ChatAction): Promise<void> {
  const uid = ownerNow();
  if (!uid) return;
  const queued: QueuedAction = { ...action, key: keyOf(action), at: Date.now(), uid };
  noteGone(action, uid, queued.at);
  queue = [...queue.filter(({ key }) => key !== queued.key), queued];
  // It must not be lost with an app that is closed meanwhile.
  stored.saveNew();
  await stored.ready();
  if (isOffline()) return keep(queued);
  await deliver(queued);
}

export const queueReact = (mid: string, emoji: string) => queueOr({ kind: 'react', args: { mid, emoji } });
export const queueVote = (mid: string, options: number[]) => queueOr({ kind: 'vote', args: { mid, options } });
export const queueHide = (ids: string[]) => queueOr({ kind: 'hide', args: { ids } });
/** `isOwn`: its stored files go with it. */
export const queueDelete = ({ id, media_path, meta }: Message, isOwn: boolean) => {
  const files = isOwn ? [media_path, meta?.thumb].filter((path) => typeof path === 'string') : [];
  return queueOr({ kind: 'delete', args: { mid: id, ...(files.length && { files, parts: meta?.parts }) } });
};
export const queueMarkRead = (conv: string, upto?: IsoTime) =>
  queueOr({ kind: 'read', args: upto ? { conv, upto } : { conv } });

export async function queueStars(
  messages: readonly Pick<Message, 'id' | 'conversation_id'>[],
  on: boolean,
): Promise<void> {
  for (const { id, conversation_id } of messages) {
    await queueOr({ kind: 'star', args: { mid: id, conv: conversation_id, on } });
  }
}

export async function pendingActions(): Promise<number> {
  await stored.ready();
  return queue.length;
}

// Flushing -----------------------------------------------------------------------------------------------------------

/**
 * Handles an action that the backend refused after its screen stopped waiting. Most screens show the real state again by
 * themselves, but a failed deletion needs an alert: others can still read the text.
 */
function tellRefused({ kind }: QueuedAction): true {
  if (kind === 'delete') tellNotDeleted();
  return true;
}

let isFlushing = false;
let timer: ReturnType<typeof setTimeout> | undefined;

function flushLater(): void {
  if (!isOffline()) timer ??= setTimeout(flush, RETRY_MS);
}

async function flush(): Promise<void> {
  clearTimeout(timer);
  timer = undefined;
  if (isFlushing || isOffline()) return;
  isFlushing = true;
  try {
    await stored.ready();
    const uid = queue.length ? await signedInUser() : undefined;
    for (let action = queue[0]; uid && action && !isOffline(); action = queue[0]) {
      if (action.uid !== uid) remove(action);
      else if (!(await deliver(action).catch(() => tellRefused(action)))) break;
    }
  } catch (error) {
    logFailure('Sending what was done offline', error);
    flushLater();
  } finally {
    isFlushing = false;
  }
}

network.onNetwork((online) => {
  offline.set(!online);
  if (online) setTimeout(flush, AFTER_RECONNECT_MS);
});

let isStarted = false;

/** Sends what was kept; from the first call on also whenever the app comes to the front. */
export async function startActionQueue(): Promise<void> {
  if (!isStarted) {
    isStarted = true;
    const adopt = () => void stored.adopt().then(flush);
    appState.onAppPhase((phase) => {
      if (phase === 'active') adopt();
    });
    claims.onOtherEnded(adopt);
  }
  await flush();
}

export async function clearActionQueue(): Promise<void> {
  clearTimeout(timer);
  timer = undefined;
  queue = [];
  await stored.ready();
  queue = [];
  hidden.clear();
  deleted.clear();
  await stored.save();
}
onSignOut.add('actionQueue', clearActionQueue);
