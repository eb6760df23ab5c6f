import { smallText } from '@/i18n/smallText';
import { isMuted } from '@/i18n/times';
import { useChats } from '@/messaging/list/ChatsProvider';
import type { ChatListRow } from '@/messaging/types';
import { launchActions, tabs } from '@/shell/slots';
import { hasUnread } from './rowTexts';

/** Number of unread chats, without muted and archived ones. */
const unreadChats = (rows: readonly ChatListRow[] | null): number =>
  (rows ?? []).filter((row) => hasUnread(row) && !row.archived && !isMuted(row.muted_until)).length;

tabs.add('chats', { title: (t) => t.tabChats, icon: 'chat', useBadge: () => unreadChats(useChats().chats) });
launchActions.add('notes', { title: (lang) => smallText(lang, 'notesName'), href: '/notes' });
