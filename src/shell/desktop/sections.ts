/** Finds the section that a path belongs to, and the width of its screen in a wide window. */

/** Each section has the name of its tab. */
export type SectionKey =
  'chats' | 'calls' | 'discover' | 'wallet' | 'desk' | 'desk-orders' | 'desk-products' | 'desk-sales' | 'me';

/** The first match counts. */
const PATHS: readonly [SectionKey, readonly string[]][] = [
  ['desk-orders', ['/desk-orders', '/order']],
  ['desk-products', ['/desk-products']],
  ['desk-sales', ['/desk-sales']],
  ['desk', ['/desk', '/business']],
  [
    'chats',
    [
      '/chats',
      '/chat',
      '/new-chat',
      '/archived',
      '/contacts',
      '/contact',
      '/new-group',
      '/group',
      '/channel',
      '/channels',
      '/community',
      '/communities',
      '/broadcast',
      '/locked-chats',
      '/forward',
      '/status',
    ],
  ],
  ['calls', ['/calls']],
  ['discover', ['/discover', '/shops', '/shop', '/find', '/stickers', '/sticker-pack', '/ai']],
  ['wallet', ['/wallet', '/pay', '/pay-confirm', '/tontine']],
  [
    'me',
    [
      '/me',
      '/starred',
      '/nearby',
      '/settings',
      '/profile-edit',
      '/help',
      '/my-qr',
      '/wallpaper',
      '/link-device',
      '/invite',
    ],
  ],
];

export const isWithin = (path: string, parent: string): boolean => path === parent || path.startsWith(`${parent}/`);

/** Someone else's shop uses the paths of the own one, but customers find it in Discover. */
export function activeKey(path: string, isCustomer = false): SectionKey | undefined {
  const key = PATHS.find(([, parents]) => parents.some((parent) => isWithin(path, parent)))?.[0];
  return key === 'desk' && isCustomer ? 'discover' : key;
}

/** Screens that take the whole window, by the first part of their route. */
const FRAMELESS = new Set([
  '(auth)',
  'call',
  'legal',
  'media',
  'l',
  'p',
  's',
  'u',
  'join',
  'pc',
  'app',
  'pin-check',
  'restore-backup',
  'restore-keys',
  'index',
]);

export const isFrameless = (first: string | undefined): boolean => !first || FRAMELESS.has(first);

const FULL_WIDTH_TABS = new Set(['chats', 'desk', 'desk-orders', 'desk-products', 'desk-sales', 'wallet']);

/** Whether a screen of the root stack is limited to a column. Takes the name of its route, such as "settings/chats". */
export const isColumn = (route: string): boolean => {
  const [first] = route.split('/');
  return first !== '(tabs)' && !isFrameless(first);
};

export const isColumnTab = (tab: string, isWideDiscover: boolean): boolean =>
  !FULL_WIDTH_TABS.has(tab) && !(tab === 'discover' && isWideDiscover);
