import { lazyViews } from '@/foundation/ui/lazyViews';

export const chatlistView = lazyViews(() => import('./ui'));
export { ChatRoute } from './ChatRoute';
export { ChatsTab } from './ChatsTab';
export { createList, useChatLists } from './chatLists';
export { noteCommunities } from './communities';
