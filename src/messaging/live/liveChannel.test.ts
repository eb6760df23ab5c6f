import { type Person, person, textOf } from '../../../tests/support/testPeople';
import { network, until } from '../../../tests/support/testPhone';

const more = () => ({
  feed: require('./chatsFeed') as typeof import('./chatsFeed'),
  live: require('./liveChannel') as typeof import('./liveChannel'),
});
type App = Person<ReturnType<typeof more>>;

/** Sends more updates than the service allows, so that it closes the channel. */
function interrupt({ backend }: App): void {
  for (let i = 0; i < 6; i++) backend.supabase.getChannels()[0]!.track({ i });
}

/** Follows the chats. Resolves once the live feed delivers all changes, to the function that stops it. */
async function follow({ feed, id }: App): Promise<() => void> {
  const none = () => {};
  const onRowsFlow = jest.fn();
  const { stop } = feed.followChats(id, { onMessage: none, onMyself: none, onChat: none, onJoined: none, onRowsFlow });
  await until(() => onRowsFlow.mock.calls.length === 1);
  return stop;
}

test('A channel that the service closes is reopened; one that it refuses is given up', async () => {
  const [awa, ben, eve] = [await person('Awa', { more }), await person('Ben', { more }), await person('Eve', { more })];
  const conv = await awa.chats.startChat(ben.id);
  const heard: object[] = [];
  const joins: boolean[] = [];
  const channel = ben.live.openChannel('test', {
    rows: [{ table: 'messages', event: 'INSERT', onRow: (row) => heard.push(row) }],
    onJoined: (again) => joins.push(again),
  });
  const refused = eve.live.openChannel(`chat:${conv}`, { onBroadcast: { event: 'typing', onRow: () => {} } });
  await until(() => joins.length === 1);
  interrupt(ben);
  await until(() => joins.length === 2);
  expect(joins).toEqual([false, true]);
  await awa.messages.sendMessage(textOf(conv, 'Hello'));
  await until(() => heard.length === 1);
  await until(() => !eve.backend.supabase.getChannels().length);
  channel.close();
  refused.close();
  expect(ben.backend.supabase.getChannels()).toEqual([]);
});

test('Open pages learn when the feed may have missed changes', async () => {
  const ben = await person('Ben', { more });
  const onResumed = jest.fn();
  ben.feed.onFeedResumed(onResumed);
  const stop = await follow(ben);
  expect(onResumed).not.toHaveBeenCalled();
  interrupt(ben);
  await until(() => onResumed.mock.calls.length === 1);
  stop();
});

test('After an interruption the stars set on another device show, and those not sent yet stay', async () => {
  const stars = () => ({ ...more(), stars: require('../stars') as typeof import('../stars') });
  const ben = await person('Ben', { more: stars });
  const conv = await ben.chats.startChat((await person('Awa')).id);
  const [elsewhere, here] = [textOf(conv, 'one'), textOf(conv, 'two')];
  for (const message of [elsewhere, here]) await ben.messages.sendMessage(message);
  await ben.stars.loadStars(ben.id);
  // Nobody listens yet, so this change is missed.
  await ben.messages.starMessages([elsewhere]);
  const stop = await follow(ben);
  network.disturb((address) => (address.includes('on_conflict') ? new Response('', { status: 502 }) : undefined));
  await ben.stars.toggleStars([here]);
  expect(ben.stars.isStarred(elsewhere.id)).toBe(false);
  interrupt(ben);
  await until(() => ben.stars.isStarred(elsewhere.id));
  expect(ben.stars.isStarred(here.id)).toBe(true);
  network.disturb();
  stop();
});

test('After an interruption the name chosen on another device shows', async () => {
  const own = () => {
    require('../ownSettings');
    return { ...more(), state: require('@/session/sessionState') as typeof import('@/session/sessionState') };
  };
  const ben = await person('Ben', { more: own });
  await ben.state.refreshProfile();
  // Nobody listens yet, so this change is missed.
  await ben.backend.supabase.from('profiles').update({ name: 'Benoît' }).eq('id', ben.id).throwOnError();
  const stop = await follow(ben);
  expect(ben.state.session.get().user?.name).toBe('Ben');
  interrupt(ben);
  await until(() => ben.state.session.get().user?.name === 'Benoît');
  stop();
});
