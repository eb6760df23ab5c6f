import { type PhoneNow, planOf } from './pushPlan';

const AT = '2026-01-02T10:00:00Z';
const message = { uid: 'me', conversationId: 'chat', messageId: 'm', messageAt: AT, title: 'Awa', channel: 'msg_drum' };
const call = { type: 'call', uid: 'me', callId: 'c', conversationId: 'chat', callerName: 'Awa' };
const told = (more: object) => ({ is: 'tell', message: expect.objectContaining({ id: 'm', ...more }) });

const phone: PhoneNow = {
  uid: 'me',
  isInFront: false,
  openChat: null,
  isHidden: () => false,
  seenUpTo: () => 0,
  isOver: () => false,
  isQuiet: false,
};

test.each<[string, object, Partial<PhoneNow>, unknown]>([
  ['A message is shown', message, {}, told({ title: 'Awa', channel: 'msg_drum', isSilent: false, isSecret: false })],
  ['A message in quiet hours has no sound', message, { isQuiet: true }, told({ isSilent: true })],
  ['A message that was sent without a sound has none', { ...message, silent: true }, {}, told({ isSilent: true })],
  [
    'A message in a locked chat hides its name, text and sound',
    message,
    { isHidden: () => true },
    told({ isSecret: true, channel: 'messages' }),
  ],
  ['A channel that this phone lacks', { ...message, channel: 'calls' }, {}, told({ channel: 'messages' })],
  ['A message that was read already', message, { seenUpTo: () => Date.parse(AT) }, null],
  ['A message in the open chat', message, { isInFront: true, openChat: 'chat' }, null],
  ['A chat left open behind another app', message, { openChat: 'chat' }, told({})],
  ['A message for an earlier user of the phone', message, { uid: 'other' }, null],
  ['A message while nobody is signed in', message, { uid: null }, null],
  ['A push that is not a message', { uid: 'me', type: 'signin', conversationId: 'chat', messageId: 'm' }, {}, null],
  ['Fields of wrong types', { ...message, conversationId: {} }, {}, null],
  ['A deleted message', { ...message, type: 'msg_del' }, {}, { is: 'retract', conv: 'chat', id: 'm' }],
  [
    'A chat that was read on another device',
    { type: 'read', uid: 'me', conversationId: 'chat', messageAt: AT },
    {},
    { is: 'read', conv: 'chat', at: Date.parse(AT) },
  ],
  ['A call rings', call, {}, { is: 'ring', isSecret: false, call: expect.objectContaining({ callId: 'c' }) }],
  ['A call in a locked chat', call, { isHidden: () => true }, expect.objectContaining({ is: 'ring', isSecret: true })],
  ['A call while the app is in the foreground', call, { isInFront: true }, expect.objectContaining({ is: 'incoming' })],
  ['A call that is over already', call, { isOver: () => true }, null],
  ['A call for an earlier user of the phone', call, { uid: 'other' }, null],
  [
    'The end of a call, whoever is signed in',
    { type: 'call_cancel', callId: 'c', status: 'missed' },
    { uid: null },
    { is: 'callOver', callId: 'c', status: 'missed' },
  ],
])('%s', (_, push, now, plan) => {
  expect(planOf({ ...push }, { ...phone, ...now })).toEqual(plan);
});
