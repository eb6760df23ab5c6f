import { ConnectionQuality, type Participant } from 'livekit-client';
import en from '@/i18n/en';
import { roomLabels } from '../roomLabels';
import { clockText } from './callClock';
import { callPrefs, setCallPref } from './callPrefs';
import { callChoices, forgetCallChoices, rememberChoices } from './choices';
import { gridOf } from './gridOf';
import { memberRights } from './HostPanel';
import { newController } from './ladder';
import { isAloneTooLong, lonelyStep, NOT_ALONE, timeLeft } from './limitTimers';
import { withLongPackets } from './longPackets';
import { addSample, NO_TOTALS, qualityLog } from './qualityReport';
import { createRate } from './reactions';
import { joinRefusal } from './roomAccess';
import { weakPerson } from './roomState';
import { roomNotes, statusText } from './roomTexts';
import { cornerAt } from './SmallPicture';
import { activeOutput } from './soundOutput';
import { STEADY_START, steadyStep } from './steadyNotice';
import { titleAndAvatarOf } from './titleAndAvatar';
import { mayStartCamera } from './useCamera';

const MINUTE = 60_000;

test.each([
  [null, null],
  [3600, null],
  [301, null],
  [299, 5],
  [240, 4],
  [1, 1],
  [0, 'over'],
  [-30, 'over'],
])('with %s seconds left the time warning is %s', (seconds, expected) => {
  expect(timeLeft(seconds === null ? null : 1000 * seconds, 0)).toBe(expected);
});

test('a running call without a key says that it is not encrypted', () => {
  const call = { host: { hands: [] }, state: { others: [], cameras: [] }, holders: new Map(), effects: {} };
  const notesWith = (e2eeKey: string | null) =>
    roomNotes(call as never, { e2eeKey, answered: true, labels: {} } as never, undefined, en, 'en');
  expect([notesWith(null), notesWith('key')]).toEqual([['Not end-to-end encrypted'], []]);
});

test.each([
  ['the caller and a phone that rings', [1, 0], true, null],
  ['a phone that rings and the partner, who muted before connecting', [0, 0], true, null],
  ['a phone that was just answered', [0], false, 'Connecting…'],
  ['a phone that still rings', [0], true, 'Waiting'],
  ['nobody', [], true, 'Waiting'],
])('the clock of a call runs only with somebody to talk to: %s', (_, tracks, isSettled, expected) => {
  const others = tracks.map((size, i) => ({ identity: ['Awa', 'Bih'][i], trackPublications: { size } }));
  const call = { state: { isConnected: true, others }, isSettled };
  const props = { answered: true, callId: 'call', partnerId: 'Bih', labels: roomLabels(en), waitingText: 'Waiting' };
  expect(statusText(call as never, props as never)).toBe(expected);
});

test('the notice about a weak network never blames somebody else once it has recovered', () => {
  const person = (connectionQuality: ConnectionQuality) => ({ connectionQuality }) as Participant;
  const { Excellent, Lost, Poor } = ConnectionQuality;
  const [me, ann, ben] = [person(Excellent), person(Excellent), person(Lost)] as const;
  expect(weakPerson(me, [ann, ben])).toBe(ben);
  expect(weakPerson(me, [ann], ben)).toBeUndefined();
  expect(weakPerson(me, [ann, ben], ann)).toBe(ben);
  expect(weakPerson(me, [ann], ann)).toBe(ann);
  const weakMe = person(Poor);
  expect(weakPerson(weakMe, [ann, ben])).toBe(weakMe);
});

test('somebody who lost the connection is reconnecting, which their frozen picture says by itself', () => {
  const person = (name: string, connectionQuality: ConnectionQuality, tracks = 1) =>
    ({
      name,
      connectionQuality,
      trackPublications: { size: tracks },
      getTrackPublication() {},
    }) as unknown as Participant;
  const { Excellent, Lost, Poor } = ConnectionQuality;
  const [ann, ben, ringing] = [person('Ann', Lost), person('Ben', Poor), person('Cid', Lost, 0)];
  const notes = (weak: Participant, cameras: object[] = []) => {
    const state = { others: [ringing, ann, ben], cameras };
    const call = { state, me: person('Me', Excellent), host: { hands: [] }, holders: new Map(), effects: {} };
    const props = { answered: true, isGroup: true, labels: roomLabels(en), e2eeKey: 'key' };
    return roomNotes(call as never, props as never, weak, en, 'en');
  };
  expect(notes(ann)).toEqual(['Ann: Reconnecting…']);
  expect(notes(ben, [{ from: ann }])).toEqual(["Ben's network is weak"]);
});

test.each<[string, number[], Partial<Record<'aloneMinutes' | 'waitAloneMinutes', number>>, number | null]>([
  ['nobody ever came', [0], {}, 15],
  ['they left in the third minute', [1, 1, 1, 0], {}, 8],
  ['somebody came back briefly', [1, 0, 0, 0, 1, 0], {}, 10],
  ['no limit after company', [1, 0], { aloneMinutes: 0 }, null],
  ['no limit after company, but nobody came', [0], { aloneMinutes: 0 }, 15],
])('a call ends for a user who is alone too long: %s', (_, people, changes, endsAfter) => {
  const limits = { aloneMinutes: 5, waitAloneMinutes: 15, ...changes };
  let state = NOT_ALONE;
  let ended: number | null = null;
  for (let minute = 0; minute < 30 && ended === null; minute++) {
    state = lonelyStep(state, people[minute] ?? people.at(-1)!, minute * MINUTE);
    if (isAloneTooLong(state, limits, minute * MINUTE)) ended = minute;
  }
  expect(ended).toBe(endsAfter);
});

test('a notice appears after three seconds and disappears after eight', () => {
  const seen: string[] = [];
  let state = STEADY_START;
  for (let second = 0; second < 30; second++) {
    const isWeak = (second >= 2 && second < 4) || (second >= 6 && second < 12);
    const next = steadyStep(state, isWeak, 1000 * second);
    if (next.shown !== state.shown) seen.push(`${next.shown ? 'shown' : 'gone'} at ${second}`);
    state = next;
  }
  expect(seen).toEqual(['shown at 9', 'gone at 20']);
});

test('the choices of the latest eight calls are kept', () => {
  for (let call = 1; call <= 8; call++) rememberChoices(`call ${call}`, { micOff: true });
  rememberChoices('call 1', { camOff: true });
  expect(callChoices('call 1')).toMatchObject({ micOff: true, camOff: true, held: false });
  rememberChoices('call 9', { held: true });
  expect(callChoices('call 1').micOff).toBe(false);
  expect(callChoices('call 2').micOff).toBe(true);
  forgetCallChoices('call 2');
  expect(callChoices('call 2').micOff).toBe(false);
});

const member = { id: 'm', name: 'M', micOn: true, rings: false };
test.each([
  ['the owner about a member', { owner: 'me', hosts: [] }, 'mute promote remove'],
  ['the owner about a co-host', { owner: 'me', hosts: ['m'] }, 'mute demote remove'],
  ['a co-host about a member', { owner: 'x', hosts: ['me'] }, 'mute promote remove'],
  ['a co-host about another', { owner: 'x', hosts: ['me', 'm'] }, 'mute'],
  ['a co-host about the owner', { owner: 'm', hosts: ['me'] }, 'mute'],
])('a host may only do what the backend allows: %s', (_, call, expected) => {
  const rights = Object.entries(memberRights(member, { ...call, hands: [] }, 'me'));
  expect(rights.flatMap(([name, may]) => (may ? name : [])).join(' ')).toBe(expected);
});

test('the quality report counts unknown values as zero and needs ten seconds', () => {
  const sample = { lossPct: 3, rttMs: 100, sentKbps: 400, poor: false, limitedBy: 'bandwidth' };
  const controller = newController('vp8', 2, 4);
  let totals = NO_TOTALS;
  for (let n = 0; n < 5; n++) {
    expect(qualityLog(totals)).toBeNull();
    const lossPct = n < 3 ? 3 : Number.NaN;
    totals = addSample(totals, { ...sample, lossPct }, { framesPerSecond: 24, frameWidth: 640 }, controller);
  }
  const phone = { model: 'A', systemVersion: '13', totalMemory: 3.84e9 } as Parameters<typeof qualityLog>[1];
  expect(qualityLog(totals, phone)).toMatchObject({
    secs: 10,
    loss: 1.8,
    rtt: 100,
    kbps: 400,
    bwPct: 100,
    gb: 3.8,
    w: 640,
  });
});

test.each([
  [[], null, true, 'speaker'],
  [[], null, false, 'earpiece'],
  [['bluetooth', 'headset'], null, true, 'bluetooth'],
  [['headset'], 'speaker', false, 'speaker'],
  [['headset'], 'bluetooth', false, 'headset'],
] as const)(
  'with %j available and %s chosen, the call uses the right audio output',
  (offered, chosen, pictures, output) => {
    expect(activeOutput(offered, chosen, pictures)).toBe(output);
  },
);

test('the duration of a call is shown in minutes and hours', () => {
  const texts = [7, 750, 3599, 3600, 3723].map((seconds) => clockText(1000 * seconds));
  expect(texts).toEqual(['0:07', '12:30', '59:59', '1:00:00', '1:02:03']);
});

test('the small picture snaps to the nearest corner', () => {
  expect(cornerAt(100, 700, 390, 844)).toEqual({ isTop: false, isLeft: true });
  expect(cornerAt(300, 100, 390, 844)).toEqual({ isTop: true, isLeft: false });
});

test('in a large group call no camera turns on by itself', () => {
  const starts = (videoMaxPeople: number | undefined, others: number, isGroup = true) =>
    mayStartCamera({ isGroup, videoMaxPeople }, others);
  expect([starts(undefined, 5), starts(undefined, 6), starts(0, 30), starts(1, 1, false)]).toEqual([
    true,
    false,
    true,
    true,
  ]);
});

test('at most three reactions are sent per second', () => {
  const mayGo = createRate();
  expect([0, 100, 200, 999, 1000, 1050].map(mayGo)).toEqual([true, true, true, false, true, false]);
});

test('the settings for all calls are stored', () => {
  expect(callPrefs()).toEqual({ lowData: false, noiseFilter: true, backgroundBlur: false });
  setCallPref('noiseFilter', false);
  setCallPref('backgroundBlur', true);
  expect(callPrefs()).toEqual({ lowData: false, noiseFilter: false, backgroundBlur: true });
});

/** Columns: the function's response, and the resulting reason. */
test.each([
  [undefined, 'other'],
  [new Response('locked', { status: 423 }), 'locked'],
  [new Response('{"error":"denied"}', { status: 423 }), 'denied'],
  [new Response('{"error":"call_full"}', { status: 403 }), 'other'],
  [new Response('{"error":"none"}', { status: 403 }), 'none'],
])('refused access tells the reason', async (context, expected) => {
  expect(await joinRefusal({ context })).toBe(expected);
});

test('data saving requests long packets for audio only', () => {
  const sdp = (ptime: string) =>
    `v=0\r\nm=audio 9 A 111\r\na=mid:0\r\n${ptime}m=video 9 A 96\r\na=mid:1\r\nm=audio 9 A 111\r\na=mid:2\r\n${ptime}`;
  for (const answered of ['', 'a=ptime:20\r\n']) expect(withLongPackets(sdp(answered))).toBe(sdp('a=ptime:60\r\n'));
});

test.each<[string, number, [width: number, height: number], ReturnType<typeof gridOf>]>([
  ['two on a phone', 2, [390, 844], { columns: 2, height: 422, isTall: false }],
  ['six on a phone', 6, [390, 840], { columns: 2, height: 280, isTall: false }],
  ['eight on a small phone', 8, [360, 640], { columns: 2, height: 160, isTall: false }],
  ['more than fit on a small phone', 12, [360, 640], { columns: 2, height: 140, isTall: true }],
  ['nine in a wide window', 9, [1440, 900], { columns: 3, height: 300, isTall: false }],
  ['the largest call in a wide window', 32, [1440, 900], { columns: 6, height: 150, isTall: false }],
])('all cameras can be seen: %s', (_, cameras, [width, height], expected) => {
  expect(gridOf(cameras, { width, height })).toEqual(expected);
});

test('a call of two shows the names of those who are in it after others were added', () => {
  const someone = (name: string, tracks = 1) => ({ identity: name, name, trackPublications: { size: tracks } });
  const [bih, che] = [someone('Bih'), someone('Che')];
  const call = { isGroup: false, partnerId: 'Bih', title: 'My sister', avatar: null as never };
  const titleWith = (...others: (typeof bih)[]) => titleAndAvatarOf(call, others, 'en').title;
  expect([titleWith(), titleWith(bih), titleWith(bih, someone('Dan', 0))]).toEqual(Array(3).fill('My sister'));
  expect([titleWith(bih, che), titleWith(che)]).toEqual(['My sister, Che', 'Che']);
  expect(titleAndAvatarOf({ ...call, isGroup: true }, [che], 'en').title).toBe('My sister');
  const invited = { ...call, partnerId: undefined, title: 'Bih' };
  expect([[bih, che], [che]].map((here) => titleAndAvatarOf(invited, here, 'en').title)).toEqual(['Bih, Che', 'Che']);
});
