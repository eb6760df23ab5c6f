import {
  type CallEvent,
  type CallState,
  nextCall,
  openingState,
  soundOf,
  statusText,
  waitingText,
  waitOf,
} from './callState';

const CALL = '0d22d198-52f1-4c0a-9d3e-1f2a3b4c5d6e';
const caller = openingState({ isCaller: true, callId: null, isAnswered: false });
const callee = openingState({ isCaller: false, callId: CALL, isAnswered: false });

const run = (state: CallState, ...events: CallEvent[]) => events.reduce(nextCall, state);
const started: CallEvent = { is: 'started', callId: CALL };
const answered: CallEvent = { is: 'answered' };
const hungUp: CallEvent = { is: 'hungUp' };
const group: CallEvent = { is: 'chatKnown', isGroup: true };
const status = (word: string): CallEvent => ({ is: 'status', status: word });
const people = (count: number): CallEvent => ({ is: 'people', count });
const roomFailed: CallEvent = { is: 'roomFailed' };

/** Its last word, and what the backend is told. */
test.each<[string, CallState, CallEvent[], string, string | undefined]>([
  ['hung up before it began', caller, [hungUp], 'callEnded', undefined],
  ['given up while it rings', caller, [started, hungUp], 'callEnded', 'ended'],
  ['nobody answers', caller, [started, { is: 'nobodyAnswered' }], 'callNoAnswerShort', 'missed'],
  ['the other one declines', caller, [started, status('declined')], 'callDeclinedShort', undefined],
  ['the phone there rang in vain', caller, [started, status('missed')], 'callNoAnswerShort', undefined],
  ['the other one is busy', caller, [{ is: 'failed', text: 'callBusy' }], 'callBusy', undefined],
  ['declined', callee, [{ is: 'declined' }], 'callDeclinedShort', 'declined'],
  ['the way back while it rings', callee, [hungUp], 'callEnded', 'declined'],
  ['not heard', callee, [{ is: 'nobodyAnswered' }], 'callMissedShort', 'missed'],
  [
    'not heard in a group that talks already',
    callee,
    [group, status('accepted'), { is: 'nobodyAnswered' }],
    'callMissedShort',
    'missed',
  ],
  ['the caller gives up', callee, [status('cancelled')], 'callMissedShort', undefined],
  ['answered on another phone', callee, [status('ringing'), status('accepted')], 'callEnded', undefined],
  ['hung up', callee, [answered, people(1), hungUp], 'callEnded', 'ended'],
  ['left while the group talks on', callee, [group, answered, people(2), hungUp], 'callEnded', 'ended'],
  [
    'ended by the other one, who leaves the room',
    callee,
    [answered, people(1), status('ended'), people(0)],
    'callEnded',
    undefined,
  ],
  ['alone for too long', callee, [answered, { is: 'allLeft' }, { is: 'stayedAlone' }], 'callEnded', 'ended'],
  ['removed', callee, [answered, { is: 'removed' }, hungUp], 'removedFromCall', undefined],
  ['ended by the host', callee, [answered, { is: 'endedByHost', isTimeUp: false }], 'callEndedByHost', undefined],
  ['ended by the time limit', callee, [answered, { is: 'endedByHost', isTimeUp: true }], 'callLimitReached', undefined],
  ['carried on elsewhere', callee, [answered, { is: 'takenOver' }], 'callEnded', undefined],
  [
    'the room fails again and again',
    callee,
    [answered, roomFailed, roomFailed, roomFailed, roomFailed],
    'callFailed',
    'ended',
  ],
])('a call ends: %s', (_, state, events, text, finish) => {
  const { phase, ending } = run(state, ...events);
  expect({ phase, ...ending }).toMatchObject({ phase: 'ended', text });
  expect(ending?.finish).toBe(finish);
});

test.each<[string, CallState, CallEvent[], Partial<CallState>]>([
  [
    'rings on when somebody else in the group answers',
    callee,
    [group, status('ringing'), status('accepted')],
    { phase: 'incoming' },
  ],
  [
    'rings for whoever is asked into it while it runs',
    callee,
    [status('accepted'), status('accepted')],
    { phase: 'incoming' },
  ],
  ['rings although the room cannot be reached yet', callee, Array(5).fill(roomFailed), { phase: 'incoming' }],
  ['is answered when something is heard', caller, [started, { is: 'mediaCame' }], { phase: 'in' }],
  [
    'goes on with somebody there, though the backend took it for over',
    callee,
    [answered, people(1), status('ended')],
    { phase: 'in' },
  ],
  ['waits for somebody who lost the network', callee, [answered, { is: 'allLeft' }], { phase: 'in', isAlone: true }],
  [
    'goes on when they are back',
    callee,
    [answered, { is: 'allLeft' }, people(1), { is: 'stayedAlone' }],
    { phase: 'in', isAlone: false },
  ],
  [
    'counts failures of the room from the last success',
    callee,
    [answered, roomFailed, roomFailed, roomFailed, { is: 'roomConnected' }, roomFailed],
    { phase: 'in', roomFailures: 1 },
  ],
])('a call %s', (_, state, events, expected) => {
  expect(run(state, ...events)).toMatchObject(expected);
});

test.each<[string, CallState, CallEvent[], [string | null, string | undefined, string, string]]>([
  ['caller, before it began', caller, [], [null, undefined, 'calling', 'ringing']],
  ['caller, ringing', caller, [started], ['ringback', 'nobodyAnswered', 'ringing', 'ringing']],
  ['callee, ringing', callee, [], ['ring', 'nobodyAnswered', 'incomingCall', 'connecting']],
  ['callee, answered', callee, [answered], [null, undefined, 'connecting', 'connecting']],
  [
    'caller, whose room is made anew',
    caller,
    [started, { is: 'mediaCame' }, roomFailed],
    [null, undefined, 'reconnecting', 'reconnecting'],
  ],
  [
    'left alone by the other one',
    callee,
    [answered, { is: 'allLeft' }],
    [null, 'stayedAlone', 'connecting', 'reconnecting'],
  ],
  [
    'left alone by the group',
    callee,
    [group, answered, { is: 'allLeft' }],
    [null, 'stayedAlone', 'connecting', 'waitingForOthers'],
  ],
  [
    'caller of somebody busy',
    caller,
    [{ is: 'failed', text: 'callBusy' }],
    ['busy', undefined, 'callBusy', 'connecting'],
  ],
])('what is heard, awaited and said: %s', (_, state, events, expected) => {
  const now = run(state, ...events);
  expect([soundOf(now), waitOf(now)?.event.is, statusText(now), waitingText(now)]).toEqual(expected);
});
