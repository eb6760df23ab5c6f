import { stringsFor } from '@/i18n/engine';
import type { ChatDetails } from '@/messaging/types';
import type { OpenChat } from '../state/chatState';
import { chatOptions } from './chatOptions';

jest.mock('@/platform/phoneLock', () => ({ phoneLock: { exists: true } }));

function menu({ me, ...details }: Partial<ChatDetails>, chat: Partial<OpenChat> = {}): string {
  const room = {
    details: { kind: 'direct', isGroup: false, disappearSecs: 0, me: { role: 'member', ...me }, ...details },
  };
  const open = { conv: 'chat', myId: 'me', t: stringsFor('en'), lang: 'en', partner: null, room, ...chat };
  return chatOptions(open as unknown as OpenChat)
    .map(({ label }) => label)
    .join(', ');
}
const group = { kind: 'group', isGroup: true } as const;
const ben = { partner: { id: 'ben' } } as Partial<OpenChat>;
const shop = (owner: string) => ({ kind: 'business', shop: owner }) as const;

test.each<[who: string, menu: string, entries: string]>([
  [
    'a user in a direct chat',
    menu({ disappearSecs: 3_600 }, ben),
    'Contact info, Search, Mute notifications, Lock chat, Disappearing messages: Off, ' +
      'Read receipts in this chat: Follow my general setting, Export chat, Advanced chat privacy: Off, Clear chat, Block, Report',
  ],
  [
    'a user who blocked the other person, in a chat with advanced privacy',
    menu({ advPrivacy: true }, { ...ben, partnerInfo: { blocked_by_me: true } as OpenChat['partnerInfo'] }),
    'Contact info, Search, Mute notifications, Lock chat, Disappearing messages: Off, ' +
      'Read receipts in this chat: Follow my general setting, Advanced chat privacy: On, Clear chat, Unblock, Report',
  ],
  [
    'a member of a group',
    menu(group),
    'Group info, Search, Mute notifications, Lock chat, Export chat, Advanced chat privacy: Off, Clear chat, Report',
  ],
  [
    'a group admin',
    menu({ ...group, disappearSecs: 86_400 }, { isAdmin: true }),
    'Group info, Search, Mute notifications, Lock chat, Disappearing messages: 24 hours, Export chat, ' +
      'Advanced chat privacy: Off, Clear chat, Report',
  ],
  [
    'the owner of a notes chat',
    menu(group, { isAdmin: true, isNotes: true }),
    'Group info, Search, Mute notifications, Lock chat, Disappearing messages: Off, Export chat, ' +
      'Advanced chat privacy: Off, Clear chat',
  ],
  [
    'a customer of a shop',
    menu(shop('ben'), ben),
    'Contact info, Search, Mute notifications, Lock chat, Block, Report',
  ],
  ['a shop owner', menu(shop('me'), ben), 'Search, Mute notifications, Lock chat, Block, Report'],
  [
    'the reader of an official chat',
    menu({ kind: 'official' }),
    'Search, Mute notifications, Lock chat, Export chat, Clear chat, Report',
  ],
])('The chat menu offers %s only what works there', (_, shown, entries) => {
  expect(shown).toBe(entries);
});
