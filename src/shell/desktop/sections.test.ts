/*
 * Checks which section a path belongs to, and which screens and tabs are limited to a column.
 */
import { activeKey, isColumn, isColumnTab } from './sections';

// '/shopping' begins with '/shop' but has no slash after it, so it must not count as Discover.
test.each([
  ['/chat/8', 'chats'],
  ['/channels', 'chats'],
  ['/settings/badge', 'me'],
  ['/business/catalogue', 'desk'],
  ['/desk-sales', 'desk-sales'],
  ['/order/8', 'desk-orders'],
  ['/shops', 'discover'],
  ['/shopping', undefined],
  ['/pay-confirm', 'wallet'],
  ['/legal', undefined],
])('%s belongs to the section %s', (path, section) => expect(activeKey(path)).toBe(section));

test('Forms and lists stay in a column, and screens that need the room have the full width', () => {
  const wide = ['(tabs)', 'call/[id]', 'legal/index', 'media/[conv]', 'pin-check', 'index'];
  expect([...wide, 'settings/chats', 'contact/[id]', 'pay/[user]'].filter(isColumn)).toEqual([
    'settings/chats',
    'contact/[id]',
    'pay/[user]',
  ]);
  // Discover is the only tab here whose answer depends on the second argument.
  const tabs = ['chats', 'desk-orders', 'calls', 'discover', 'wallet', 'me'];
  expect(tabs.filter((tab) => isColumnTab(tab, true))).toEqual(['calls', 'me']);
  expect(isColumnTab('discover', false)).toBe(true);
});
