import { person, textOf } from '../../tests/support/testPeople';
import { network, until } from '../../tests/support/testPhone';
import type { Message } from './types';

// Each simulated phone loads the app again, which expo-router does not support.
jest.mock('expo-router', () => ({ router: {} }));

const more = () => ({
  business: require('@/features/shop/business') as typeof import('@/features/shop/business'),
  doubts: require('@/shell/push/doubts') as typeof import('@/shell/push/doubts'),
  support: require('@/keys/supportKey') as typeof import('@/keys/supportKey'),
});

test('What the backend writes in the name of a shop or a customer is marked, but not automatic replies or what is older than the team’s key', async () => {
  const [rose, awa] = [await person('Rose', { more }), await person('Awa', { more })];
  const away = { on: true, text: 'We are closed' };
  await rose.business.editBusiness({ on: true, name: 'Rose Couture', category: 'fashion' });
  const conv = await awa.chats.startBusinessChat(rose.id);

  type App = typeof awa;
  /** Anybody with access to the backend can store a text like this one, in any name. */
  const write = async (app: App, body: string) => {
    const { id } = textOf(conv, body);
    await app.backend.supabase
      .from('messages')
      .insert({ id, conversation_id: conv, body, kind: 'text' })
      .throwOnError();
    return id;
  };
  const shown = async (app: App) => {
    const [row] = await app.chats.myChats();
    const message = (await app.messages.loadMessagesByIds([row!.last_id!], conv))[0]!;
    const { exposed: live, auto: isLiveAuto } = await app.messages.livePreview(message);
    const [hit] = await app.messages.searchMessages(row!.last_body, null, [row!]);
    const marks = [row!.last_exposed, message.exposed, live || undefined, hit!.exposed];
    expect(new Set(marks).size).toBe(1);
    expect([isLiveAuto || undefined, hit!.auto]).toEqual([row!.last_auto, row!.last_auto]);
    const isTold = !(await app.doubts.doubtAbout(app.id, message, 0));
    return [row!.last_body, marks[0] ? 'exposed' : row!.last_auto ? 'auto' : 'plain', isTold];
  };

  await write(rose, 'It costs 5000');
  expect(await shown(awa)).toEqual(['It costs 5000', 'plain', true]);
  // The server tells its time to the second.
  await new Promise((resolve) => setTimeout(resolve, 1100));
  const { kid, pub } = await rose.support.createSupportKey(rose.id).then(({ key }) => key);
  network.disturb((address) => (address.includes('market_support_key') ? Response.json({ kid, pub }) : undefined));
  for (const app of [awa, rose]) {
    await app.support.marketSupportKey(true);
    await until(() => app.support.hadSupportKey(Date.now()));
  }
  // As news, it would be the backend's.
  expect(await shown(awa)).toEqual(['It costs 5000', 'plain', false]);

  await write(rose, 'We have a new number');
  expect(await shown(awa)).toEqual(['We have a new number', 'exposed', false]);
  await write(awa, 'I have paid');
  expect(await shown(rose)).toEqual(['I have paid', 'exposed', false]);
  await rose.business.editBusiness({ auto: { away } });
  await awa.messages.sendMessage(textOf(conv, 'Hello?'));
  expect(await shown(awa)).toEqual(['We are closed', 'auto', true]);
  // The list of chats doesn't wait for an answer that never ends.
  const endless = new Response(new ReadableStream());
  network.disturb((address) => (address.includes('select=id%2Cmeta') ? endless : undefined));
  expect(await rose.chats.myChats()).toMatchObject([{ last_body: 'We are closed', last_exposed: true }]);

  // Also at the next start, without a network.
  const later = await awa.restart();
  network.setOnline(false);
  const notice = 'Order #12AB34 paid · Commande #12AB34 payée';
  const doubts = await Promise.all(
    [
      { body: 'Pay here' },
      { body: notice },
      { body: notice, meta: { auto: 'order' } },
      { body: notice.replaceAll('#12AB34 pa', '#12AB34 is not pa'), meta: { auto: 'order' } },
      { body: 'Pay here', meta: { auto: true } },
      { body: 'Pay here', meta: { auto: 'yes' } },
      { body: 'Pay here', meta: { auto: true }, kind: 'image' },
    ].map((fields) => {
      const message = { conversation_id: conv, sender_id: rose.id, kind: 'text', ...fields } as Message;
      return later.doubts.doubtAbout(awa.id, message, 0);
    }),
  );
  expect(doubts).toEqual(['forged', 'forged', null, 'forged', null, 'forged', 'forged']);
});
