import { type Person, person, textOf } from '../../../tests/support/testPeople';
import { network, until } from '../../../tests/support/testPhone';

const more = () => ({
  previews: require('./openedPreviews') as typeof import('./openedPreviews'),
  storage: require('@/platform/keyValue') as typeof import('@/platform/keyValue'),
  secrets: require('@/platform/secureItems') as typeof import('@/platform/secureItems'),
  envelopes: require('@/keys/envelopes') as typeof import('@/keys/envelopes'),
});

test('The last message of each chat is decrypted once, and cached for the next start', async () => {
  const [awa, ben] = [await person('Awa'), await person('Ben', { more })];
  const eve = await person('Eve');
  const [first, second] = [await awa.chats.startChat(ben.id), await eve.chats.startChat(ben.id)];
  await awa.messages.sendMessage(textOf(first, 'one'));
  await eve.messages.sendMessage(textOf(second, '', { kind: 'video', meta: { round: true } }));

  const list = async ({ chats }: Person) => (await chats.myChats()).map((row) => [row.last_body, row.last_round]);
  const opened = [
    ['', true],
    ['one', undefined],
  ];
  expect(await list(ben)).toEqual(opened);
  const key = `ruzuvavi.previews.${ben.id}`;
  await until(() => ben.storage.keyValue.getItem(key));

  // Decrypting a message requests its sender's key first, so these requests count decryptions.
  let asked = 0;
  network.disturb((address) => {
    if (address.includes('e2e_keys_by_kid')) asked += 1;
    return undefined;
  });
  const later = await ben.restart();
  expect(await list(later)).toEqual(opened);
  expect(asked).toBe(0);
  await awa.messages.sendMessage(textOf(first, 'two'));
  expect(await list(later)).toEqual([['two', undefined], opened[0]]);
  expect(asked).toBe(1);

  await later.previews.forgetPreviews(ben.id);
  expect(await later.storage.keyValue.getItem(key)).toBeNull();
});

test('A last message that cannot be decrypted shows as locked, and is retried', async () => {
  const [awa, ben] = [await person('Awa'), await person('Ben', { more })];
  const conv = await awa.chats.startChat(ben.id);
  await awa.messages.sendMessage(textOf(conv, 'one'));
  network.disturb((address) => (address.includes('e2e_keys_by_kid') ? 'unsent' : undefined));
  expect(await ben.chats.myChats()).toMatchObject([{ last_body: '', last_locked: true }]);
  network.disturb();
  expect(await ben.chats.myChats()).toMatchObject([{ last_body: 'one' }]);

  // A new phone, on which the keys aren't restored yet.
  ben.secrets.secureItems.remove(`ruzuvavi.e2e.${ben.id}`);
  const later = await ben.restart();
  expect(await later.chats.myChats()).toMatchObject([{ last_body: '', last_locked: true }]);
});

test('A last message that comes again with another time is checked again', async () => {
  const [awa, ben, eve] = [await person('Awa'), await person('Ben', { more }), await person('Eve', { more })];
  const conv = await awa.chats.startChat(ben.id);
  await awa.messages.sendMessage(textOf(conv, 'one'));
  await ben.keys.memberKeys(conv);
  const [row] = await ben.chats.myChats();
  const last_body = (await eve.envelopes.lockForPeople([ben.id], `message|${conv}`, { b: 'forged', m: {} }))!;
  const { kid, pub } = eve.keys.myPublicKey()!;
  network.disturb((address) =>
    address.includes('e2e_keys_by_kid') ? Response.json([{ user_id: awa.id, kid, pub }]) : undefined,
  );
  const isReported = async (time: number) => {
    const last_at = new Date(time).toISOString();
    expect(await ben.previews.unlockChatPreviews([{ ...row!, last_body, last_at }])).toMatchObject([
      { last_body: 'forged' },
    ]);
    return (await ben.keys.lastKeyChange([awa.id])) !== null;
  };
  expect([await isReported(1), await isReported(Date.now() + 1000)]).toEqual([false, true]);
});
