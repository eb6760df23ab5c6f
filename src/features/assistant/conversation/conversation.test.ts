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

test('a question is sent with the latest turns, and a long conversation drops its oldest turns', async () => {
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
  'a failed question returns to the input field, unless the user has typed "%s"',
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

test('an answer is dropped after the conversation was cleared or the account changed', async () => {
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
  // Nothing answers this question any more, as after a reload of the app, so it can be asked again.
  setActiveUid('ada');
  expect(conversation.get()).toEqual({ turns: [], typed: 'Second', asked: null });

  // An answer still arrives if the user switches accounts and back in the meantime.
  const third = ask('Third', 'en');
  setActiveUid('ben');
  setActiveUid('ada');
  expect(conversation.get().asked?.content).toBe('Third');
  asked[0]!.answer({ text: 'To the third' });
  await third;
  expect(said()).toEqual(['Third', 'To the third']);
});

test('a corrupt stored conversation opens as an empty one', () => {
  setActiveUid('ben');
  writePref('acct.ada', JSON.stringify({ aiChat: '{broken' }));
  setActiveUid('ada');
  expect(conversation.get().turns).toEqual([]);
});

test('a question keeps the turns that another browser tab has added, and waits no longer once that tab clears them', () => {
  jest.isolateModules(() => {
    const { secureItems } = require('@/platform/secureItems') as typeof import('@/platform/secureItems');
    const listeners: ((names: readonly string[]) => void)[] = [];
    jest.spyOn(secureItems, 'onOtherTabs').mockImplementation((listener) => void listeners.push(listener));
    const { flushPrefs } = require('@/foundation/stores/prefs') as typeof import('@/foundation/stores/prefs');
    const account = require('@/foundation/stores/account') as typeof import('@/foundation/stores/account');
    const own = require('./conversation') as typeof import('./conversation');
    const texts = () => own.conversation.get().turns.map(({ content }) => content);
    const fromOtherTab = (...turns: object[]) => {
      flushPrefs();
      secureItems.set('ruzuvavi.aiChat', JSON.stringify(turns));
      for (const listener of listeners) listener(['ruzuvavi.aiChat']);
    };
    account.setActiveUid('eve');
    own.type('Draft');
    fromOtherTab({ role: 'user', content: 'There', at: 1 });
    own.ask('Here', 'en').catch(() => {});
    expect(texts()).toEqual(['There', 'Here']);
    fromOtherTab();
    expect(own.conversation.get()).toEqual({ turns: [], typed: 'Draft', asked: null });
  });
});
