import type { ChatDetails, ChatMember } from '../types';
import { applyMemberRow, type ChangedMember, chatDiffers } from './memberChanges';

const AT = (minute: number) => new Date(Date.UTC(2026, 0, 1, 12, minute)).toISOString();
const now = Date.parse(AT(30));

const member = (id: string, more: Partial<ChatMember> = {}): ChatMember => ({
  id,
  role: 'member',
  nickname: '',
  name: id,
  avatarPath: null,
  phone: '+237650000000',
  lastReadAt: AT(5),
  lastDeliveredAt: AT(5),
  restrictedUntil: null,
  ...more,
});

const details = {
  isGroup: true,
  title: 'Family',
  description: '',
  photoPath: null,
  perms: { add: 'all', pin: 'admins' },
  disappearSecs: 0,
  owner: 'me',
  inCommunity: false,
  members: [member('me', { role: 'admin' }), member('ben'), member('eve', { lastReadAt: null, phone: null })],
  me: { role: 'admin', mutedUntil: null, restrictedUntil: null, archived: false, notifSound: '', receipts: null },
} as unknown as ChatDetails;

type Row = Omit<ChangedMember, 'conversation_id'>;
const apply = (row: Row, spokeBefore?: boolean) =>
  applyMemberRow(details, { conversation_id: 'c', ...row }, { myId: 'me', spokeBefore, now });

test.each<[string, Row, 'same' | 'reload' | Partial<ChatMember>, boolean?]>([
  ['a member who read further', { user_id: 'ben', last_read_at: AT(9) }, { lastReadAt: AT(9) }],
  [
    'a mark that is older than the known one',
    { user_id: 'ben', last_read_at: AT(2), last_delivered_at: AT(2) },
    'same',
  ],
  ['a read time where none is shown', { user_id: 'eve', last_read_at: AT(9) }, 'same'],
  ['a new member', { user_id: 'new' }, 'reload'],
  ['a new admin', { user_id: 'ben', role: 'admin' }, 'reload'],
  ['a restriction that is over', { user_id: 'ben', restricted_until: AT(10) }, 'same'],
  ['a restriction in force', { user_id: 'ben', restricted_until: AT(50) }, 'reload'],
  ['a member who writes for the first time', { user_id: 'eve', spoke: true }, 'reload', false],
  ['a member who writes again', { user_id: 'eve', spoke: true }, 'same', true],
  ['the user muting the chat elsewhere', { user_id: 'me', muted_until: AT(50) }, 'reload'],
  ['unchanged settings of the user', { user_id: 'me', muted_until: null, archived: false, notif_sound: null }, 'same'],
])('%s', (_, row, expected, ...[spokeBefore]) => {
  const next = apply(row, spokeBefore);
  if (expected === 'reload') expect(next).toBeNull();
  else if (expected === 'same') expect(next).toBe(details);
  else expect(next!.members.find(({ id }) => id === row.user_id)).toMatchObject(expected);
});

test('Chat details are reloaded only after a real change', () => {
  const row = { id: 'c', title: 'Family', description: null, owner: 'me', community_id: null };
  expect(chatDiffers(details, { ...row, perms: { pin: 'admins', add: 'all' } })).toBe(false);
  expect(chatDiffers(details, { ...row, perms: { pin: 'all', add: 'all' } })).toBe(true);
  expect(chatDiffers(details, { ...row, disappear_secs: 86_400 })).toBe(true);
});
