import { person, textOf } from '../../../tests/support/testPeople';
import { network } from '../../../tests/support/testPhone';

const more = () => ({ envelopes: require('@/keys/envelopes') as typeof import('@/keys/envelopes') });

test('The search shows a message as its writer wrote it, whatever the backend answers', async () => {
  const [awa, ben, eve] = [await person('Awa'), await person('Ben'), await person('Eve', { more })];
  const conv = await ben.chats.startChat(awa.id);
  const text = textOf(conv, 'The rent is due on Friday');
  await ben.messages.sendMessage(text);
  // Only then, her phone knows that the chat is encrypted.
  await awa.messages.sendMessage(textOf(conv, 'Thanks'));
  const [row] = await awa.messages.loadMessages(conv);

  const words = 'The rent is due here: 699 11 22 33';
  const other = await eve.chats.startChat(awa.id);
  const evesWords = (chat: string) => eve.envelopes.lockForPeople([awa.id], `message|${chat}`, { b: words, m: {} });
  const forged = [
    { body: words },
    { body: words, kind: 'system' },
    { body: words, kind: 'money' },
    { body: await evesWords(conv), sender_id: eve.id },
    { body: await evesWords(other), sender_id: eve.id, conversation_id: other },
  ];
  const stored = { ...row, id: text.id, sender_id: ben.id, edited_at: new Date().toISOString() };
  for (const fields of forged) {
    network.disturb((address) =>
      /\/messages\?/.test(address) ? Response.json([{ ...stored, e2e: undefined, meta: {}, ...fields }]) : undefined,
    );
    // Twice, because the first one keeps what it has loaded.
    for (const _ of [1, 2]) {
      const hits = (await awa.messages.searchMessages('rent')).filter(
        ({ conversation_id }) => conversation_id === conv,
      );
      expect([fields, hits.map(({ body }) => body)]).toEqual([fields, [text.body]]);
    }
  }
});
