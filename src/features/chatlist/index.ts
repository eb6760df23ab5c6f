import { lazyViews } from '@/foundation/ui/lazyViews';

export const chatlistView = lazyViews(() => import('./ui'));
export { ChatRoute } from './ChatRoute';
export { ChatsTab } from './ChatsTab';
export { Chip, Chips } from './Chips';
export { createList, useChatLists } from './chatLists';
export { noteCommunities } from './communities';
export { holding } from './holding';
export { RowList } from './RowList';
