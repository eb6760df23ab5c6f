/**
 * The course of one call on this phone, from the first ring to the last word. Whatever happens comes in as an event and gives
 * the next state; sounds, timers and what the backend is told follow from that.
 */
import type { Dictionary } from '@/i18n/en';
import { isOver } from './callStatus';

/** "in": answered, so connecting, talking or coming back. */
export type CallPhase = 'calling' | 'incoming' | 'in' | 'ended';

/** What `finish_call` takes. */
type Finish = 'ended' | 'declined' | 'missed';

export type EndText = {
  [Key in keyof Dictionary]: Dictionary[Key] extends string ? Key : never;
}[keyof Dictionary];

interface Ending {
  text: EndText;
  /** Told to the backend; without it the backend knows already, or there is no call. */
  finish?: Finish;
  /** How long the last word can be read. */
  leaveMs: number;
}

export interface CallState {
  isCaller: boolean;
  phase: CallPhase;
  /** Null until an outgoing call has begun. */
  callId: string | null;
  isGroup: boolean;
  /** As the backend told it last. */
  status: string;
  /** Others in the room. Phones that still ring are there already. */
  people: number;
  /** The others left the room and may come back. */
  isAlone: boolean;
  /** Failures of the room since it was connected. */
  roomFailures: number;
  /** Set with the phase "ended". */
  ending?: Ending;
}

export type CallEvent =
  | { is: 'started'; callId: string }
  | { is: 'chatKnown'; isGroup: boolean }
  | { is: 'status'; status: string }
  | { is: 'answered' }
  /** Also by refusing the microphone. */
  | { is: 'declined' }
  /** By a button, the way back, or another call that takes over. */
  | { is: 'hungUp' }
  | { is: 'nobodyAnswered' }
  | { is: 'mediaCame' }
  | { is: 'people'; count: number }
  | { is: 'allLeft' }
  | { is: 'stayedAlone' }
  | { is: 'roomConnected' }
  | { is: 'roomFailed' }
  | { is: 'removed' }
  /** Another device of the same person joined the room. */
  | { is: 'takenOver' }
  | { is: 'endedByHost'; isTimeUp: boolean }
  /** Cannot begin or go on. */
  | { is: 'failed'; text: EndText; leaveMs?: number };

const READ_MS = 1400;
/** Time before the screen closes when the call hardly began, or continues without the user. */
const SHORT_MS = 300;
const GROUP_GOES_ON_MS = 600;
export const ROOM_RETRIES = 3;

interface Opening {
  isCaller: boolean;
  callId: string | null;
  /** Answered already, on its notification. */
  isAnswered: boolean;
  /** Unknown until the chat is read. */
  isGroup?: boolean;
}

export const openingState = ({ isCaller, callId, isAnswered, isGroup = false }: Opening): CallState => ({
  isCaller,
  callId,
  phase: isCaller ? 'calling' : isAnswered ? 'in' : 'incoming',
  isGroup,
  status: '',
  people: 0,
  isAlone: false,
  roomFailures: 0,
});

const end = (state: CallState, text: EndText, finish?: Finish, leaveMs = READ_MS): CallState => ({
  ...state,
  phase: 'ended',
  isAlone: false,
  ending: { text, finish: state.callId ? finish : undefined, leaveMs },
});

function onStatus(state: CallState, status: string): CallState {
  const { isCaller, phase, isGroup } = state;
  const next = { ...state, status };
  if (status === 'accepted') {
    if (phase === 'calling') return { ...next, phase: 'in' };
    // On another phone of the same person. Who is asked into a running call never sees it ringing.
    const isElsewhere = phase === 'incoming' && !isGroup && state.status === 'ringing';
    return isElsewhere ? end(next, 'callEnded', undefined, 0) : next;
  }
  if (!isOver(status)) return next;
  // Phones that lost their network end a call for the backend although people still talk.
  if (status === 'ended' && phase === 'in' && state.people > 0) return next;
  if (status === 'declined') return end(next, 'callDeclinedShort');
  if (status === 'ended') return end(next, 'callEnded');
  return end(next, isCaller ? 'callNoAnswerShort' : 'callMissedShort');
}

function onHungUp(state: CallState): CallState {
  const { phase, callId, people } = state;
  if (phase === 'incoming') return end(state, 'callEnded', 'declined');
  if (!callId) return end(state, 'callEnded', undefined, SHORT_MS);
  // The backend ends the call for the others only when too few are left.
  return end(state, 'callEnded', 'ended', phase === 'in' && people > 1 ? GROUP_GOES_ON_MS : READ_MS);
}

/** Gives the very same state when the event changes nothing. */
export function nextCall(state: CallState, event: CallEvent): CallState {
  const { phase } = state;
  if (phase === 'ended') return state;
  switch (event.is) {
    case 'started':
      return { ...state, callId: event.callId, status: 'ringing' };
    case 'chatKnown':
      return { ...state, isGroup: event.isGroup };
    case 'status':
      return onStatus(state, event.status);
    case 'answered':
      return phase === 'incoming' ? { ...state, phase: 'in', roomFailures: 0 } : state;
    case 'declined':
      return end(state, 'callDeclinedShort', 'declined');
    case 'hungUp':
      return onHungUp(state);
    case 'nobodyAnswered':
      if (phase === 'incoming') return end(state, 'callMissedShort', 'missed');
      return phase === 'calling' ? end(state, 'callNoAnswerShort', 'missed') : state;
    case 'mediaCame':
      return phase === 'calling' ? { ...state, phase: 'in' } : state;
    case 'people': {
      const { count } = event;
      if (!count && phase === 'in' && isOver(state.status)) return end(state, 'callEnded');
      return { ...state, people: count, isAlone: state.isAlone && !count };
    }
    case 'allLeft':
      if (phase !== 'in') return { ...state, people: 0 };
      return isOver(state.status) ? end(state, 'callEnded') : { ...state, people: 0, isAlone: true };
    case 'stayedAlone':
      return state.isAlone ? end(state, 'callEnded', 'ended') : state;
    case 'roomConnected':
      return state.roomFailures ? { ...state, roomFailures: 0 } : state;
    case 'roomFailed': {
      const roomFailures = state.roomFailures + 1;
      // A phone that rings needs no room yet.
      const isLast = roomFailures > ROOM_RETRIES && phase !== 'incoming';
      return isLast ? end(state, 'callFailed', 'ended') : { ...state, roomFailures };
    }
    case 'takenOver':
      return end(state, 'callEnded', undefined, phase === 'incoming' ? 0 : READ_MS);
    case 'removed':
      return end(state, 'removedFromCall');
    case 'endedByHost':
      return end(state, event.isTimeUp ? 'callLimitReached' : 'callEndedByHost');
    case 'failed':
      return end(state, event.text, 'ended', event.leaveMs);
    default:
      return event satisfies never;
  }
}

const RING_MS = 45_000;
/** Somebody may have lost the network. In a group the others would still see each other. */
const ALONE_MS = { group: 60_000, two: 100_000 };

/** The timeout of the current state, and the event that follows it. */
export function waitOf({ phase, callId, isAlone, isGroup }: CallState): { ms: number; event: CallEvent } | null {
  if (phase === 'incoming' || (phase === 'calling' && callId)) return { ms: RING_MS, event: { is: 'nobodyAnswered' } };
  if (isAlone) return { ms: isGroup ? ALONE_MS.group : ALONE_MS.two, event: { is: 'stayedAlone' } };
  return null;
}

export type CallSound = 'ring' | 'ringback' | 'busy';

export function soundOf({ phase, callId, ending }: CallState): CallSound | null {
  if (phase === 'incoming') return 'ring';
  if (phase === 'calling') return callId ? 'ringback' : null;
  return ending?.text === 'callBusy' ? 'busy' : null;
}

/** Said in the room while nobody can be heard there. */
export function waitingText({ phase, isCaller, isAlone, isGroup, roomFailures }: CallState) {
  if (isCaller && phase === 'calling') return 'ringing';
  if (isAlone) return isGroup ? 'waitingForOthers' : 'reconnecting';
  return roomFailures ? 'reconnecting' : 'connecting';
}

/** The line under the name while there is no room to show. */
export function statusText({ phase, isCaller, callId, ending, roomFailures }: CallState): EndText {
  if (phase === 'ended') return ending!.text;
  if (phase === 'incoming') return 'incomingCall';
  if (phase === 'calling') return callId ? 'ringing' : 'calling';
  return roomFailures || isCaller ? 'reconnecting' : 'connecting';
}
