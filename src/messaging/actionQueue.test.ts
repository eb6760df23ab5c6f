import { type Person, person, textOf } from '../../tests/support/testPeople';
import { network, until } from '../../tests/support/testPhone';

const more = () => ({
  actions: require('./actionQueue') as typeof import('./actionQueue'),
  stars: require('./stars') as typeof import('./stars'),
});
const QUEUED = ['react', 'vote_poll', 'hide_messages', 'message_stars', 'mark_read', 'mark_read_upto'];

/** Two people with one message between them, and a list of the actions that reach the backend. */
async function talk() {
  const [awa, ben] = [await person('Awa'), await person('Ben', { more })];
  const conv = await awa.chats.startChat(ben.id);
  const { id } = textOf(conv, 'hi');
  await awa.messages.sendMessage({ ...textOf(conv, 'hi'), id });
  const calls: string[] = [];
  network.disturb((address) => {
    const name = address.split(/[/?]/).find((part) => QUEUED.includes(part));
    if (name) calls.push(name);
    return undefined;
  });
  const reactions = async () => (await awa.messages.loadReactions(conv)).map(({ emoji }) => emoji).join();
  return { awa, ben, conv, id, calls, reactions };
}

beforeEach(() => {
  jest.spyOn(console, 'warn').mockImplementation();
});

test('Offline actions are sent when the network is back, even after a restart, and only the latest choice counts', async () => {
  const { awa, ben, conv, id, calls, reactions } = await talk();
  network.setOnline(false);
  await until(() => ben.actions.isOffline());
  await ben.actions.queueReact(id, '👍');
  await ben.actions.queueReact(id, '❤️');
  await ben.actions.queueMarkRead(conv);
  await ben.stars.toggleStars([{ id, conversation_id: conv }]);
  expect(ben.stars.isStarred(id)).toBe(true);
  expect(await ben.actions.pendingActions()).toBe(3);

  // The closed instance of the app must send nothing more.
  ben.backend.supabase.auth.getSession = () => new Promise(() => {});
  const later = await ben.restart();
  await later.actions.startActionQueue();
  // This message must stay unread: the chat was marked as read before it arrived.
  network.setOnline(true);
  const unseen = textOf(conv, 'and?');
  await awa.messages.sendMessage(unseen);
  await until(async () => (await later.actions.pendingActions()) === 0);
  expect(await reactions()).toBe('❤️');
  expect(calls.sort()).toEqual(['mark_read_upto', 'message_stars', 'react']);
  expect(await awa.messages.messageInfo(unseen.id)).toMatchObject([{ read: false }]);
  await later.stars.loadStars(later.id);
  expect(later.stars.isStarred(id)).toBe(true);
});

test('Quick changes reach the backend in order, and none is lost while the backend fails', async () => {
  const { ben, id, reactions } = await talk();
  const { queueReact } = ben.actions;
  await Promise.all([queueReact(id, '👍'), queueReact(id, '❤️'), queueReact(id, '😂')]);
  expect(await reactions()).toBe('😂');

  network.disturb((address) =>
    address.includes('/react') ? new Response('<html>Bad gateway</html>', { status: 502 }) : undefined,
  );
  await queueReact(id, '🙏');
  expect(await ben.actions.pendingActions()).toBe(1);
  network.disturb();
  await ben.actions.startActionQueue();
  expect([await reactions(), await ben.actions.pendingActions()]).toEqual(['🙏', 0]);
});

test('An action that the backend refuses is reported, undone and not retried', async () => {
  const { ben, conv, id, reactions } = await talk();
  await expect(ben.actions.queueReact(crypto.randomUUID(), '👍')).rejects.toThrow('no such message');
  const [there, gone] = [id, crypto.randomUUID()].map((mid) => ({ id: mid, conversation_id: conv }));
  await expect(ben.stars.toggleStars([there!, gone!])).rejects.toBeTruthy();
  expect([ben.stars.isStarred(there!.id), ben.stars.isStarred(gone!.id)]).toEqual([true, false]);
  expect(await ben.actions.pendingActions()).toBe(0);

  // An action that is refused when it is sent later doesn't block the next one.
  network.setOnline(false);
  await until(() => ben.actions.isOffline());
  await ben.actions.queueReact(gone!.id, '👍');
  await ben.actions.queueReact(id, '👍');
  network.setOnline(true);
  await until(async () => (await ben.actions.pendingActions()) === 0);
  expect(await reactions()).toBe('👍');
});

test('Deleting for everyone survives lost responses and restarts, and a message that cannot be deleted comes back', async () => {
  const { awa, ben, conv, id } = await talk();
  const { queueDelete, deletedAt, pendingActions, onUndeleted } = ben.actions;
  const write = async (body: string) => {
    const text = textOf(conv, body);
    await ben.messages.sendMessage(text);
    return { ...text, sender_id: ben.id, created_at: '' };
  };
  const oops = await write('oops');
  const seen = async () => (await awa.messages.loadMessages(conv)).map(({ body }) => body);
  network.disturb((address) => (address.includes('delete_for_everyone') ? 'unanswered' : undefined));
  await queueDelete(oops, true);
  expect([await seen(), await pendingActions(), !!deletedAt(oops.id, ben.id)]).toEqual([['', 'hi'], 1, true]);

  network.disturb((address) => (address.includes('delete_for_everyone') ? 'unsent' : undefined));
  const second = await write('again');
  await queueDelete(second, true);
  expect(await seen()).toEqual(['again', '', 'hi']);
  network.disturb();
  const later = await ben.restart();
  expect(await later.actions.pendingActions()).toBe(2);
  expect(later.actions.deletedAt(second.id, ben.id)).toBeTruthy();
  await later.actions.startActionQueue();
  expect([await seen(), await later.actions.pendingActions()]).toEqual([['', '', 'hi'], 0]);

  // The first message is from somebody else, the second doesn't exist any more.
  const back: string[] = [];
  onUndeleted(({ body }) => back.push(body));
  await expect(queueDelete({ ...oops, id }, false)).rejects.toThrow('cannot delete');
  await queueDelete({ ...oops, id: crypto.randomUUID() }, false);
  expect([back, deletedAt(id, ben.id)]).toEqual([['hi'], undefined]);
});

test('Signing out drops queued actions, so that none is sent as the next account', async () => {
  const { ben, id, calls, reactions } = await talk();
  network.setOnline(false);
  await until(() => ben.actions.isOffline());
  await ben.actions.queueReact(id, '👍');
  const phone: Person = ben;
  await phone.signOut.signOut();
  expect(await ben.actions.pendingActions()).toBe(0);
  await ben.actions.queueReact(id, '👍');
  network.setOnline(true);
  await ben.actions.startActionQueue();
  expect([calls, await reactions()]).toEqual([[], '']);
});
