import { chat, group } from '../../../tests/support/testRows';
import type { CustomChatList } from './chatLists';
import { type Choice, filterIn, shownChats } from './shownChats';

const rows = [
  chat('Aïcha', { other_phone: '+237650112233', unread: 2 }),
  chat('Ben', { archived: true }),
  chat('أحمد', { archived: true }),
  chat('Secret', { unread: 1 }),
  chat('Quiet shop', { kind: 'business' }),
  chat('Looked at', { kind: 'business', last_id: null }),
  chat('Ordered', { kind: 'business' }),
  chat('Waiting', { kind: 'business', marked_unread: true }),
  group('Family'),
];
const lists: CustomChatList[] = [
  { id: 'fav', name: '', convs: ['Family', 'Gone'] },
  { id: 'l1', name: 'Work', convs: ['Aïcha', 'Ordered'] },
];
const choice: Choice = {
  query: '',
  space: 'circle',
  filter: 'all',
  flags: new Map([['Ordered', { order: true, issue: false }]]),
  locked: ['Secret'],
  lists,
};

test.each<[Partial<Choice>, string[]]>([
  [{}, ['Aïcha', 'Family']],
  [{ filter: 'unread' }, ['Aïcha']],
  [{ filter: 'groups' }, ['Family']],
  [{ filter: 'fav' }, ['Family']],
  [{ filter: 'l1' }, ['Aïcha']],
  [{ filter: 'gone' }, ['Aïcha', 'Family']],
  [{ space: 'market' }, ['Quiet shop', 'Ordered', 'Waiting']],
  [{ space: 'market', filter: filterIn('market', 'l1') }, ['Ordered']],
  [{ space: 'market', filter: 'orders' }, ['Ordered']],
  [{ filter: filterIn('circle', 'orders') }, ['Aïcha', 'Family']],
  [{ filter: filterIn('circle', 'l1') }, ['Aïcha']],
  [{ space: 'market', filter: filterIn('market', 'groups') }, ['Quiet shop', 'Ordered', 'Waiting']],
  [{ query: 'aicha' }, ['Aïcha']],
  [{ query: '50112' }, ['Aïcha']],
  [{ query: '6 50 11 22' }, ['Aïcha']],
  [{ query: '٥٠ ١١٢' }, ['Aïcha']],
  [{ query: 'احمد' }, ['أحمد']],
  [{ query: '-' }, []],
  [{ query: 'shop' }, ['Quiet shop']],
  [{ query: 'be' }, ['Ben']],
  [{ query: 'secret' }, []],
  [{ query: 'e', filter: 'unread' }, []],
])('%j shows %j', (changes, names) => {
  expect(shownChats(rows, { ...choice, ...changes }).map((row) => row.conversation_id)).toEqual(names);
});
