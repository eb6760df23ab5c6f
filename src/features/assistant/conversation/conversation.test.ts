import { setActiveUid } from '@/foundation/stores/account';
import { readPref, writePref } from '@/foundation/stores/prefs';
import { asked } from '../../../../tests/support/testFunction';
import { ask, clear, conversation, type } from './conversation';

const said = () => conversation.get().turns.map(({ content }) => content);

beforeEach(() => {
  setActiveUid('ada');
  clear();
  type('');
});

test('a question goes out with the latest turns, and the oldest of many turns are forgotten', async () => {
  for (let i = 1; i <= 31; i++) {
    const done = ask(` Question ${i} `, 'en');
    await ask('Too early', 'en');
    asked[0]!.answer({ text: i === 31 ? ' ' : ` Answer ${i} ` });
    await done;
  }
  expect(asked).toHaveLength(31);
  const { messages } = asked[0]!.body as { messages: object[] };
  expect(messages).toHaveLength(16);
  expect([messages[0], messages.at(-1)]).toEqual([
    { role: 'assistant', content: 'Answer 23' },
    { role: 'user', content: 'Question 31' },
  ]);
  expect(said()).toHaveLength(60);
  expect([said()[0], ...said().slice(-2)]).toEqual(['Question 2', 'Question 31', '…']);
  expect(JSON.parse(readPref('aiChat', ''))).toEqual(conversation.get().turns);
});

test.each(['', 'Something new'])(
  'a question that failed leaves the conversation and returns to a field with "%s"',
  async (meanwhile) => {
    type('Why?');
    const done = ask('Why?', 'en');
    expect(conversation.get().typed).toBe('');
    type(meanwhile);
    asked[0]!.refuse('limit');
    await expect(done).rejects.toThrow('limit');
    expect(conversation.get()).toEqual({ turns: [], typed: meanwhile || 'Why?', asked: null });
  },
);

test('an answer reaches neither a cleared conversation nor another account', async () => {
  const first = ask('First', 'en');
  clear();
  const second = ask('Second', 'en');
  asked[1]!.answer({ text: 'To the first' });
  await first;
  expect(said()).toEqual(['Second']);

  setActiveUid('ben');
  expect(said()).toEqual([]);
  asked[0]!.answer({ text: 'To the second' });
  await second;
  expect(said()).toEqual([]);
  setActiveUid('ada');
  expect(said()).toEqual(['Second']);

  // Whoever is back in time gets the answer.
  const third = ask('Third', 'en');
  setActiveUid('ben');
  setActiveUid('ada');
  asked[0]!.answer({ text: 'To the third' });
  await third;
  expect(said()).toEqual(['Second', 'Third', 'To the third']);
});

test('what is stored and can’t be read is an empty conversation', () => {
  setActiveUid('ben');
  writePref('acct.ada', JSON.stringify({ aiChat: '{broken' }));
  setActiveUid('ada');
  expect(conversation.get().turns).toEqual([]);
});
