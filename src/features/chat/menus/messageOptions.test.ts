import { stringsFor } from '@/i18n/engine';
import type { ChatDetails, Message } from '@/messaging/types';
import type { OpenChat } from '../state/chatState';
import { canDeleteForEveryone } from './deleting';
import { messageOptions } from './messageOptions';
import '../register';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const now = Date.now();

const message = ({ age = MINUTE, ...fields }: Partial<Message> & { age?: number }): Message => ({
  id: 'm',
  conversation_id: 'chat',
  sender_id: 'me',
  kind: 'text',
  body: 'hello',
  created_at: new Date(now - age).toISOString(),
  ...fields,
});

function chat(details: Partial<ChatDetails>, role: 'member' | 'admin' = 'member'): OpenChat {
  const room = {
    details: { kind: 'group', isGroup: true, canSend: true, perms: {}, me: { role }, ...details },
    pins: [],
    paid: [],
  };
  return { myId: 'me', isAdmin: role === 'admin', t: stringsFor('en'), room } as unknown as OpenChat;
}
const group = chat({});
const shop = chat({ kind: 'business', isGroup: false });
const readOnly = chat({ adminsOnly: true, canSend: false });
const official = chat({ kind: 'official', isGroup: false, canSend: false });

const sending = { pending: true, localUri: 'file', kind: 'image' } as const;

test.each<[what: string, where: OpenChat, Parameters<typeof message>[0], entries: string]>([
  [
    'an own text',
    group,
    {},
    'Reply, Remind me, Select, Copy, Select text, Forward, Pin, Edit, Star, Message info, Delete',
  ],
  [
    'a text from another person',
    group,
    { sender_id: 'awa' },
    'Reply, Reply privately, Remind me, Report message, Select, Copy, Select text, Forward, Pin, Star, Delete',
  ],
  [
    'one that could not be decrypted',
    group,
    { sender_id: 'awa', e2e: 'fail' },
    'Reply, Remind me, Report message, Select, Pin, Star, Delete',
  ],
  ['a deleted one', group, { kind: 'deleted' }, 'Select, Delete'],
  [
    'a view-once photo',
    group,
    { kind: 'image', view_once: true, expires_at: 'soon', sender_id: 'awa' },
    'Reply, Reply privately, Remind me, Report message, Select, Pin, Star, Delete',
  ],
  [
    'one that disappears and may not be forwarded',
    group,
    { expires_at: 'soon', meta: { nf: true }, age: HOUR },
    'Reply, Remind me, Select, Copy, Select text, Pin, Star, Keep in chat, Message info, Delete',
  ],
  [
    'one that a third person keeps',
    group,
    { kept_by: 'ben', sender_id: 'awa', kind: 'voice' },
    'Reply, Reply privately, Remind me, Report message, Select, Forward, Pin, Star, Delete',
  ],
  ['a photo that is uploading', group, sending, 'Reply, Pause sending, Stop sending, Select, Delete'],
  ['a paused one', group, { ...sending, paused: true }, 'Reply, Continue sending, Stop sending, Select, Delete'],
  [
    'one that waits for Wi-Fi',
    group,
    { ...sending, waitWifi: true },
    'Reply, Send now (uses mobile data), Stop sending, Select, Delete',
  ],
  ['a text that failed', group, { failed: true }, 'Reply, Select, Copy, Select text, Delete'],
  [
    "the user's own text where only admins can write",
    readOnly,
    {},
    'Remind me, Select, Copy, Select text, Forward, Star, Message info, Delete',
  ],
  ['a text to a shop', shop, {}, 'Reply, Remind me, Select, Copy, Select text, Pin, Edit, Star, Message info'],
  [
    'an order notice',
    shop,
    { meta: { auto: 'order' } },
    'Reply, Remind me, Select, Copy, Select text, Pin, Star, Message info',
  ],
  [
    'an announcement from the Ruzuvavi team',
    official,
    { kind: 'official', sender_id: 'team' },
    'Remind me, Report message, Select, Forward, Star, Delete',
  ],
  ['one to a shop that failed', shop, { failed: true }, 'Reply, Select, Copy, Select text, Delete'],
])('The menu of %s offers only what works', (_, where, fields, entries) => {
  expect(messageOptions(message(fields), where, now).map(({ label }) => label)).toEqual(entries.split(', '));
});

test('A text can be edited for 15 minutes and deleted for everyone for 48 hours; admins can always delete', () => {
  const canEdit = (age: number) => messageOptions(message({ age }), group, now).some(({ label }) => label === 'Edit');
  expect([14, 15].map((minutes) => canEdit(minutes * MINUTE))).toEqual([true, false]);

  const canTakeBack = (where: OpenChat, ...messages: Parameters<typeof message>[0][]) =>
    canDeleteForEveryone(where, messages.map(message), now);
  const old = { age: 49 * HOUR };
  const admin = chat({}, 'admin');
  expect(canTakeBack(group, {}, { age: 47 * HOUR })).toBe(true);
  expect(canTakeBack(group, {}, old)).toBe(false);
  expect(canTakeBack(group, { sender_id: 'awa' })).toBe(false);
  expect(canTakeBack(admin, old, { sender_id: 'awa' })).toBe(true);
  expect(canTakeBack(admin, {}, { pending: true })).toBe(false);
});
