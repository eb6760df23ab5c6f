/** The menus of a chat in the list: for a long press, for a tap on the avatar, and the ones that these two open. */
import { type Href, router } from 'expo-router';
import { useEffect, useState } from 'react';
import { showAlert } from '@/foundation/alerts';
import { Sheet, type SheetOption } from '@/foundation/ui/sheets';
import { useLast } from '@/foundation/ui/useLast';
import type { Dictionary } from '@/i18n/en';
import { useI18n } from '@/i18n/engine';
import { isMuted } from '@/i18n/times';
import { isChatLocked } from '@/keys/lockedChats';
import { chatDetails } from '@/messaging/chatService';
import { leaveOrDelete, markRead, muteTimes, setPrefs, toggleLock } from '@/messaging/list/chatActions';
import { chatName } from '@/messaging/list/chatNames';
import { openChat } from '@/messaging/list/openChat';
import type { ChatListRow, ChatPrefs } from '@/messaging/types';
import { phoneLock } from '@/platform/phoneLock';
import { provided } from '@/shell/provided';
import { FAVOURITES, inList, toggleInList, useChatLists } from './chatLists';
import { hasUnread } from './rowTexts';

const MOST_PINNED = 5;

export interface OpenSheet {
  kind: 'menu' | 'face' | 'mute' | 'lists';
  row: ChatListRow;
}

interface ChatSheetsProps {
  /** All chats in the same list, to check the limit of pinned chats. */
  rows: readonly ChatListRow[];
  myId: string;
  sheet: OpenSheet | null;
  show: (sheet: OpenSheet | null) => void;
}

export function ChatSheets({ rows, myId, sheet, show }: ChatSheetsProps) {
  const { t } = useI18n();
  const lists = useChatLists();
  const last = useLast(sheet);
  const infoPage = useInfoPage(last?.kind === 'face' ? last.row : null);
  if (!last) return null;

  const { kind, row } = last;
  const conv = row.conversation_id;
  const set = (fields: ChatPrefs) => setPrefs(row, myId, fields, t);
  const named = lists.filter(({ id }) => id !== FAVOURITES);

  const pin = () => {
    if (rows.filter(({ pinned_at }) => pinned_at).length >= MOST_PINNED) showAlert('', t.pinLimit);
    else set({ pinned_at: new Date().toISOString() });
  };
  const menu = (): (SheetOption | false)[] => [
    row.pinned_at
      ? { icon: 'pushpin', label: t.unpinChat, onPress: () => set({ pinned_at: null }) }
      : { icon: 'pushpin', label: t.pinChat, onPress: pin },
    isMuted(row.muted_until)
      ? { icon: 'bell', label: t.unmute, onPress: () => set({ muted_until: null }) }
      : { icon: 'bellOff', label: t.muteNotifications, onPress: () => show({ kind: 'mute', row }) },
    hasUnread(row)
      ? { icon: 'check', label: t.markRead, onPress: () => markRead(row, t) }
      : { icon: 'mail', label: t.markUnread, onPress: () => set({ marked_unread: true }) },
    row.archived
      ? { icon: 'archive', label: t.unarchive, onPress: () => set({ archived: false }) }
      : { icon: 'archive', label: t.archive, onPress: () => set({ archived: true, pinned_at: null }) },
    {
      icon: 'heart',
      label: inList(FAVOURITES, conv) ? t.removeFromFavourites : t.addToFavourites,
      onPress: () => toggleInList(FAVOURITES, conv),
    },
    named.length > 0 && { icon: 'list', label: t.addToList, onPress: () => show({ kind: 'lists', row }) },
    // Browsers have no screen lock to lock chats with. They can only unlock those that a restored backup brought.
    (phoneLock.exists || isChatLocked(conv)) && {
      icon: 'lock',
      label: isChatLocked(conv) ? t.unlockChat : t.lockChat,
      onPress: () => toggleLock(row, t),
    },
    row.kind !== 'business' && {
      icon: 'trash',
      danger: true,
      label: row.is_group ? t.leaveAndDelete : t.deleteChat,
      onPress: () => leaveOrDelete(row, myId, t),
    },
  ];
  const face = (): (SheetOption | false)[] => [
    { icon: 'chat', label: t.message, onPress: () => openChat(conv) },
    { icon: 'phone', label: t.voiceCall, onPress: () => call(row, false, t) },
    { icon: 'video', label: t.videoCall, onPress: () => call(row, true, t) },
    (!!infoPage || !hasPage(row)) && {
      icon: row.is_group ? 'group' : 'info',
      label: row.is_group ? t.groupInfo : t.contactInfo,
      onPress: () => (infoPage ? router.push(infoPage) : openChat(conv)),
    },
  ];
  const mute = () => muteTimes(t).map(({ label, until }) => ({ label, onPress: () => set({ muted_until: until() }) }));
  const pickLists = () =>
    named.map(({ id, name, convs }) => ({
      label: name,
      checked: convs.includes(conv),
      onPress: () => toggleInList(id, conv),
    }));

  const [title, options] = {
    menu: () => [chatName(row), menu()] as const,
    face: () => [chatName(row), face()] as const,
    mute: () => [t.muteNotifications, mute()] as const,
    lists: () => [t.addToList, pickLists()] as const,
  }[kind]();
  return (
    <Sheet visible={!!sheet} onClose={() => show(null)} title={title} options={options.filter((option) => !!option)} />
  );
}

function call(row: ChatListRow, video: boolean, t: Dictionary) {
  provided.placeCall?.(row.conversation_id, video, chatName(row), t).catch(() => showAlert('', t.callFailed));
}

/** If the other person's account is gone, there is only the chat to show. */
const hasPage = ({ is_group, kind, other_id }: ChatListRow) => is_group || kind === 'business' || !!other_id;

/** The page about the group, the person or, for buyers, the shop. Shops get no page about their customers. */
function useInfoPage(row: ChatListRow | null): Href | null {
  const [shop, setShop] = useState<string | null>(null);
  const market = row?.kind === 'business' ? row : null;
  useEffect(() => {
    if (!market) return;
    let isCurrent = true;
    chatDetails(market.conversation_id).then(
      (details) => isCurrent && setShop(details?.shop ?? null),
      () => {},
    );
    return () => {
      isCurrent = false;
      setShop(null);
    };
  }, [market]);

  if (!row) return null;
  if (market)
    return shop && shop === market.other_id ? { pathname: '/business/profile', params: { owner: shop } } : null;
  if (row.is_group) return { pathname: '/group/[id]', params: { id: row.conversation_id } };
  return row.other_id ? { pathname: '/contact/[id]', params: { id: row.other_id, conv: row.conversation_id } } : null;
}
