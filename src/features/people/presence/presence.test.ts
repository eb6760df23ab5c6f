/*
 * Checks presence from both sides: Ben reports himself through `startPresence`, and Awa follows
 * him through `partnerOf`, with `until` waiting for each change to get across. The tables at the
 * end call the pure rules with a fixed time instead, so their results don't depend on the clock.
 */
import { type Person, person } from '../../../../tests/support/testPeople';
import { until } from '../../../../tests/support/testPhone';
import { heardAtForJoin, lastSeenAt, onlineNow } from './presenceRules';

/**
 * Required when called, not imported above, because `presence` keeps its one running report in a
 * module variable. Two people sharing a copy would stop each other's reports.
 */
const load = () => ({
  own: require('./presence') as typeof import('./presence'),
  live: require('./watching') as typeof import('./watching'),
  others: require('../partner') as typeof import('../partner'),
  feed: require('@/messaging/live/chatsFeed') as typeof import('@/messaging/live/chatsFeed'),
});
const newPerson = (name: string) => person(name, { withKeys: false, more: load });

/**
 * Filled by the tests as they start things, so that cleanup also happens after a failed
 * expectation.
 */
const stops: (() => unknown)[] = [];
afterEach(() => {
  // `splice(0)` empties the list while handing over its contents, so no function is called again
  // after the next test.
  for (const stop of stops.splice(0)) stop();
});

/**
 * Polls and watches together, as `usePartnerInfo` does for a focused screen.
 */
function lookAt(app: Person<ReturnType<typeof load>>, id: string) {
  const partner = app.others.partnerOf(id);
  stops.push(partner.poll(), partner.watch());
  return partner;
}

test('Others see within moments that a person comes online, hides, reappears or signs out', async () => {
  const [awa, ben] = [await newPerson('Awa'), await newPerson('Ben')];
  stops.push(ben.own.startPresence(ben.id));
  await until(async () => (await awa.chats.peopleInfo([ben.id]))[0]?.online);
  const { info } = lookAt(awa, ben.id);
  let isHeard = false;
  // `info` can say online from the server's row alone. This second watcher proves that the live
  // signal has arrived too, so the steps below start from both.
  stops.push(awa.live.watchPresence(ben.id, ({ present }) => (isHeard = present)));
  await until(() => isHeard && info.get()?.online);

  const hide = (hide_online: boolean) => ben.chats.updateMySettings(ben.id, { hide_online });
  // Chosen on another device, of which this one hears through the live feed.
  const no = () => {};
  const listener = { onMessage: no, onMyself: no, onChat: no, onJoined: no, onRowsFlow: no };
  const feed = ben.feed.followChats(ben.id, listener);
  stops.push(feed.stop);
  // The change has to come in through the feed, so the feed must be running before it is made.
  await until(feed.isFlowing);
  await hide(true);
  await until(() => info.get()?.online === false);
  // Hiding the online status leaves the last seen time visible, and it is recent.
  expect(Date.parse(info.get()!.last_seen_at!)).toBeGreaterThan(Date.now() - 60_000);
  await hide(false);
  await ben.own.reportPresence();
  await until(() => info.get()?.online);

  // Signing out runs the registered presence step, which stops the reports and tells the server
  // that the user is inactive.
  await ben.signOut.signOut();
  await until(() => info.get()?.online === false);
  expect(await awa.chats.peopleInfo([ben.id])).toMatchObject([{ online: false }]);
});

test('A person who is blocked no longer sees the other one online, until they are unblocked', async () => {
  const [awa, ben] = [await newPerson('Awa'), await newPerson('Ben')];
  stops.push(ben.own.startPresence(ben.id));
  await until(async () => (await awa.chats.peopleInfo([ben.id]))[0]?.online);
  const { info } = lookAt(awa, ben.id);
  let isHeard = false;
  stops.push(awa.live.watchPresence(ben.id, ({ present }) => (isHeard = present)));
  await until(() => isHeard && info.get()?.online);
  // Ben stays on his live channel after blocking, so Awa's view has to change through a new row
  // from the server.
  await ben.chats.blockUser(awa.id);
  await until(() => info.get()?.online === false);
  // A row without a last seen time counts as hidden, which outweighs live signs of life.
  expect(info.get()?.last_seen_at).toBeNull();
  await ben.chats.unblockUser(awa.id);
  await until(() => info.get()?.online);
});

test('A person who opens the app for the first time appears online to those already watching', async () => {
  const [awa, ben] = [await newPerson('Awa'), await newPerson('Ben')];
  const { info } = lookAt(awa, ben.id);
  await until(() => info.get());
  // Someone who was never online looks just like someone who hides. Ben's arrival on the channel
  // therefore makes `partnerOf` ask the server again after a delay.
  expect(info.get()).toMatchObject({ online: false, last_seen_at: null });
  stops.push(ben.own.startPresence(ben.id));
  await until(() => info.get()?.online);
});

test('A person who hides their last seen never appears online, and an older response does not undo a block', async () => {
  const [awa, ben] = [await newPerson('Awa'), await newPerson('Ben')];
  await ben.chats.updateMySettings(ben.id, { privacy_last_seen: 'nobody' });
  stops.push(ben.own.startPresence(ben.id));
  const { info, set } = lookAt(awa, ben.id);
  await until(() => info.get());
  expect(info.get()).toMatchObject({ name: 'Ben', online: false, last_seen_at: null, blocked_by_me: false });

  const again = lookAt(awa, ben.id);
  // `poll` has already sent its first request, and this change comes before the answer. The block
  // is set only locally, so applying that answer would turn `blocked_by_me` back to false.
  again.set({ ...info.get()!, blocked_by_me: true });
  set((held) => held && { ...held, blocked_by_me: true });
  // Gives the earlier request time to be answered before the check.
  await awa.chats.peopleInfo([ben.id]);
  expect([info.get(), again.info.get()]).toMatchObject([{ blocked_by_me: true }, { blocked_by_me: true }]);
});

const NOW = Date.parse('2026-05-01T12:00:00Z');
const here = { live: true, present: true, seenLive: true, heardAt: NOW };
const never = { live: true, present: false, seenLive: false, heardAt: 0 };
/**
 * The server's row counts for 40 seconds here: confirmed 10 seconds ago, it leaves 30 until the
 * recheck, and at 40 seconds old the person is offline. A live sign of life lasts 14 seconds.
 */
const known = { online: true, at: NOW - 10_000, hidden: false };

test.each([
  ['hidden despite signs of life', here, { ...known, hidden: true }, { online: false }],
  ['live signs of life', here, undefined, { online: true, recheckIn: 14_000 }],
  [
    'already online when watching starts',
    { ...here, heardAt: heardAtForJoin(true, NOW) },
    undefined,
    { online: true, recheckIn: 8000 },
  ],
  ['no sign of life for too long', { ...here, heardAt: NOW - 14_000 }, known, { online: false }],
  ['left the live channel', { ...here, present: false }, known, { online: false }],
  ['never live, but reported by the server', never, known, { online: true, recheckIn: 30_000 }],
  ['reported by the server long ago', never, { ...known, at: NOW - 40_000 }, { online: false }],
  ['live connection lost', { ...here, live: false, present: false }, known, { online: true, recheckIn: 30_000 }],
])('Online: %s', (_, view, server, expected) => {
  // `toEqual` ignores undefined properties, so the offline cases also match a result whose
  // `recheckIn` is undefined.
  expect(onlineNow(view, server, NOW)).toEqual(expected);
});

// The later time wins: heard at 12:00:00 beats 11:00:00 from the server but not 12:00:01. Null
// stays null, so live signs never reveal a hidden time.
test.each([
  [null, here, null],
  ['2026-05-01T11:00:00+00:00', here, '2026-05-01T12:00:00.000Z'],
  ['2026-05-01T12:00:01+00:00', here, '2026-05-01T12:00:01+00:00'],
  ['2026-05-01T11:00:00+00:00', never, '2026-05-01T11:00:00+00:00'],
])('Last seen: %s', (server, view, expected) => {
  // Compares exact text: a server time that wins keeps its `+00:00` form, while a live one is
  // written with `Z`.
  expect(lastSeenAt(server, view)).toBe(expected);
});
