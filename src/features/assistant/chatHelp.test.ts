import { act, renderHook } from '@testing-library/react';
import type { OpenChat } from '@/features/chat';
import { attachAlertHost, type QueuedAlert } from '@/foundation/alerts';
import { setActiveUid } from '@/foundation/stores/account';
import en from '@/i18n/en';
import { asked } from '../../../tests/support/testFunction';
import { message } from '../../../tests/support/testMessages';
import { aiConfigured, aiConfiguredNow, suggestReplies } from './ai/service';
import { rememberLatestChat } from './consent';
import { dismiss, requestSuggestions, suggestionKey, useSuggestions } from './suggestions/suggestions';
import { askForSummary, summaryOf } from './summary/summary';

const alerts: QueuedAlert[] = [];
attachAlertHost((...raised) => void alerts.push(...raised));
const settled = () => act(async () => {});

const chatOf = (more: object = {}, details: object = {}) =>
  ({
    conv: 'chat',
    state: {},
    myId: 'ada',
    nameOf: () => 'Ben',
    t: en,
    lang: 'en',
    messages: [message('3', 'And you?'), message('2', 'Fine'), message('1', 'Hello')],
    room: { details: { isGroup: false, ...details }, isPast: false },
    ...more,
  }) as unknown as OpenChat;

beforeEach(() => {
  setActiveUid('ada');
  asked.length = 0;
  alerts.length = 0;
});

test('a chat is summarised only after the user has agreed, and a closed summary window stays closed', async () => {
  const chat = chatOf();
  const summary = summaryOf(chat);
  askForSummary(chat);
  expect([alerts[0]!.message, asked.length, summary.get()]).toEqual([en.aiChatConsent, 0, null]);
  alerts[0]!.buttons[1]!.onPress!();
  expect(summary.get()).toEqual({ count: 3, text: null });
  summary.set(null);
  asked[0]!.answer({ text: 'Too late' });
  await settled();
  expect(summary.get()).toBeNull();

  // The user has agreed once, so no alert appears from here on.
  askForSummary(chat);
  asked[0]!.answer({ text: ' They meet. ' });
  await settled();
  expect(summary.get()).toEqual({ count: 3, text: 'They meet.' });
  summary.set(null);
  askForSummary(chat);
  asked[0]!.answer({ text: ' ' });
  await settled();
  askForSummary(chatOf({ messages: [message('1', 'Hello')] }));
  expect([summary.get(), ...alerts.slice(1).map((alert) => alert.message)]).toEqual([
    null,
    en.aiFailed,
    en.aiSummaryTooFew,
  ]);
  expect(asked).toHaveLength(3);
});

test('a message that is deleted while the consent alert is open does not leave the phone', async () => {
  setActiveUid('cleo');
  const [kept, gone] = [['4', '3', '2'].map((id) => message(id, 'Hello')), message('1', 'Secret')];
  const chat = chatOf({ myId: 'cleo', messages: [...kept, gone] });
  askForSummary(chat);
  rememberLatestChat({ ...chat, messages: [...kept, { ...gone, deleted_at: new Date().toISOString() }] });
  alerts[0]!.buttons[1]!.onPress!();
  await settled();
  expect(asked[0]!.body.transcript).toMatch(/^(.*Hello\n?){3}$/);
});

test('drafts belong to one message and one account', async () => {
  const chat = chatOf();
  const key = suggestionKey(chat)!;
  const { result } = renderHook(() => useSuggestions(key));
  const request = () => act(async () => void requestSuggestions(chat));
  await request();
  expect(result.current).toEqual({ drafts: null });
  asked[0]!.answer({ replies: [' ', ' Well! ', 7] });
  await settled();
  expect(result.current).toEqual({ drafts: ['Well!'] });

  act(() => setActiveUid('ben'));
  expect(result.current).toEqual({});
  act(() => setActiveUid('ada'));
  await request();
  act(() => setActiveUid('ben'));
  asked[0]!.answer({ replies: ['Well!'] });
  await settled();
  expect(result.current).toEqual({});

  await request();
  asked[0]!.refuse('limit');
  await settled();
  expect([result.current, alerts[0]!.message]).toEqual([{}, en.aiDailyUsed]);
  await request();
  act(() => dismiss(key));
  asked[0]!.refuse('failed');
  await settled();
  expect(result.current).toEqual({ isDismissed: true });
});

test.each([
  ['private chats', chatOf({}, { advPrivacy: true })],
  ['chats that are not loaded', chatOf({ room: { details: null } })],
  ['old messages', chatOf({ room: { details: {}, isPast: true } })],
])('nothing is suggested for %s', (_, chat) => expect(suggestionKey(chat)).toBeNull());

test('drafts are cut to a short length, and a response without drafts counts as a failure', async () => {
  const drafts = suggestReplies([], 'en', false);
  asked[0]!.answer({ replies: ['1', '2', `${'x'.repeat(299)}😀`, '4'] });
  expect(await drafts).toEqual(['1', '2', 'x'.repeat(299)]);
  const none = suggestReplies([], 'en', false);
  asked[0]!.answer({ replies: 'Hello' });
  await expect(none).rejects.toThrow('failed');
});

test('after a failure the app waits before it asks the backend again, and caches its answer', async () => {
  const now = jest.spyOn(Date, 'now').mockReturnValue(1_000_000);
  const answers = [aiConfigured(), aiConfigured()];
  asked[0]!.refuse('failed');
  expect(await Promise.all(answers)).toEqual([null, null]);
  expect([await aiConfigured(), asked.length]).toEqual([null, 1]);
  now.mockReturnValue(1_300_000);
  const later = aiConfigured();
  asked[0]!.answer({ configured: true });
  expect([await later, await aiConfigured(), asked.length]).toEqual([true, true, 2]);
  const drafts = suggestReplies([], 'en', false);
  asked[0]!.refuse('not_configured');
  await expect(drafts).rejects.toThrow('off');
  expect(aiConfiguredNow()).toBe(false);
  now.mockRestore();
});
