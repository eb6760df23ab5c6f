import { holdAnswers, person, silentPeople } from '../../../../tests/support/testPeople';
import { network, until } from '../../../../tests/support/testPhone';

const more = () => ({
  list: require('@/messaging/list/chatList') as typeof import('@/messaging/list/chatList'),
  broadcasts: require('./sendBroadcast') as typeof import('./sendBroadcast'),
  outbox: require('@/messaging/outbox/outbox') as typeof import('@/messaging/outbox/outbox'),
});

const PEOPLE = 24;

test('A broadcast takes hardly more than one request for each person', async () => {
  const awa = await person('Awa', { more });
  const stop = awa.list.startChatList(awa.id);
  await awa.outbox.startOutbox();
  const people = await silentPeople(PEOPLE);
  for (const id of people) await awa.chats.startChat(id);
  await awa.list.refresh();
  await until(() => awa.list.chatList.get().chats?.length === PEOPLE);

  const requests: string[] = [];
  network.disturb((address) => {
    requests.push(address.split('/v1/')[1]!.split('?')[0]!);
    return undefined;
  });
  const release = holdAnswers((address) => address.includes('/rest/v1/messages'));
  let queued: string[] = [];
  const sending = awa.broadcasts.sendBroadcast(people, 'New cloth', awa.id, (some) => {
    queued = some;
  });
  // Known before the first one is sent, because the app may end meanwhile.
  await until(() => queued.length === PEOPLE);
  release();
  expect(await sending).toHaveLength(PEOPLE);
  await until(() =>
    awa.list.chatList.get().chats?.every(({ last_body, pending }) => last_body === 'New cloth' && !pending),
  );
  await new Promise((resolve) => setTimeout(resolve, 1000));
  const sent = requests.filter((name) => name === 'messages');
  expect(sent).toHaveLength(PEOPLE);
  expect(requests.length).toBeLessThan(1.5 * PEOPLE);
  stop();
});
