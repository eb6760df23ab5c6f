/** The menu of the open chat, and the actions behind it. */
import { type Href, router } from 'expo-router';
import { confirm } from '@/foundation/alerts';
import type { SheetOption } from '@/foundation/ui/sheets';
import { labelled } from '@/i18n/labelled';
import { smallText } from '@/i18n/smallText';
import { isMuted } from '@/i18n/times';
import { isChatLocked, markLockedChatOpened } from '@/keys/lockedChats';
import { blockUser, clearChat, unblockUser } from '@/messaging/chatService';
import { toggleLock } from '@/messaging/list/chatActions';
import { refresh } from '@/messaging/list/chatList';
import { phoneLock } from '@/platform/phoneLock';
import { shareExport } from '../export/shareExport';
import { reportChat } from '../reporting/fromChat';
import { type ChatEntry, chatMenu } from '../slots';
import { changeDetails } from '../state/changeDetails';
import type { OpenChat } from '../state/chatState';
import { disappearingLabel, memberName } from '../state/names';

/** From top to bottom. */
const ORDER = [
  'info',
  'search',
  'mute',
  'lock',
  'disappearing',
  'translation',
  'translationLanguage',
  'receipts',
  'theme',
  'export',
  'summary',
  'privacy',
  'clear',
  'block',
  'report',
] as const;
type EntryName = (typeof ORDER)[number];

const isMarket = ({ room }: OpenChat) => room.details?.kind === 'business';
const isGroup = ({ room }: OpenChat) => !!room.details?.isGroup;
/** Whether this is the chat with the Ruzuvavi team, which sets its rules. */
const isOfficial = ({ room }: OpenChat) => room.details?.kind === 'official';

const entries: Record<EntryName, ChatEntry> = {
  translation: (chat) => chatMenu.get('translation')?.(chat) ?? null,
  translationLanguage: (chat) => chatMenu.get('translationLanguage')?.(chat) ?? null,
  theme: (chat) => chatMenu.get('theme')?.(chat) ?? null,
  summary: (chat) => chatMenu.get('summary')?.(chat) ?? null,
  info(chat) {
    if (!infoPage(chat)) return null;
    const { t } = chat;
    const [icon, label] = isGroup(chat) ? (['group', t.groupInfo] as const) : (['user', t.contactInfo] as const);
    return { icon, label, onPress: () => openInfo(chat) };
  },
  search: ({ t, hold }) => ({ icon: 'search', label: t.search, onPress: () => hold({ searching: true }) }),
  mute({ t, room, setMute, hold }) {
    return isMuted(room.details?.me.mutedUntil)
      ? { icon: 'bell', label: t.unmute, onPress: () => setMute(null) }
      : { icon: 'bellOff', label: t.muteNotifications, onPress: () => hold({ muteSheetOpen: true }) };
  },
  lock(chat) {
    const isLocked = isChatLocked(chat.conv);
    // Browsers have no screen lock to lock chats with. They can only unlock those that a restored backup brought.
    if (!phoneLock.exists && !isLocked) return null;
    return { icon: 'lock', label: isLocked ? chat.t.unlockChat : chat.t.lockChat, onPress: () => lockOrUnlock(chat) };
  },
  disappearing(chat) {
    if (isMarket(chat) || isOfficial(chat) || (isGroup(chat) && !chat.isAdmin)) return null;
    const { t, lang, room, hold } = chat;
    return {
      icon: 'timer',
      label: labelled(t.disappearingMessages, disappearingLabel(room.details?.disappearSecs, t), lang),
      onPress: () => hold({ disappearingSheetOpen: true }),
    };
  },
  receipts(chat) {
    const { room, t, lang, hold } = chat;
    if (!room.details || isMarket(chat) || isOfficial(chat) || isGroup(chat)) return null;
    const { receipts } = room.details.me;
    const label = receipts ? t[receipts] : smallText(lang, 'rcAuto');
    return {
      icon: 'checks',
      label: labelled(smallText(lang, 'rcTitle'), label, lang),
      onPress: () => hold({ receiptsSheetOpen: true }),
    };
  },
  export(chat) {
    const { room, t } = chat;
    if (!room.details || room.details.advPrivacy || isMarket(chat)) return null;
    return { icon: 'export', label: t.exportChat, onPress: () => shareExport(chat) };
  },
  privacy(chat) {
    const { room, t, lang, hold } = chat;
    if (isMarket(chat) || isOfficial(chat)) return null;
    return {
      icon: 'lock',
      label: labelled(t.advPrivacy, room.details?.advPrivacy ? t.on : t.off, lang),
      onPress: () => hold({ advancedPrivacySheetOpen: true }),
    };
  },
  clear: (chat) =>
    isMarket(chat) ? null : { icon: 'trash', label: chat.t.clearChat, onPress: () => confirmClear(chat) },
  block(chat) {
    const { partner, partnerInfo, t } = chat;
    if (!partner) return null;
    const onPress = () => toggleBlock(chat);
    return partnerInfo?.blocked_by_me
      ? { icon: 'block', label: t.unblock, onPress }
      : { icon: 'block', label: t.block, danger: true, onPress };
  },
  report: (chat) =>
    chat.isNotes ? null : { icon: 'flag', label: chat.t.report, danger: true, onPress: () => reportChat(chat) },
};

export const chatOptions = (chat: OpenChat): SheetOption[] => ORDER.flatMap((name) => entries[name](chat) ?? []);

// Actions ------------------------------------------------------------------------------------------------------------

/** Shops get no page about their customers. */
function infoPage({ conv, myId, partner, room: { details } }: OpenChat): Href | null {
  if (details?.kind === 'business') {
    const { shop } = details;
    return shop && shop !== myId ? { pathname: '/business/profile', params: { owner: shop } } : null;
  }
  if (details?.isGroup) return { pathname: '/group/[id]', params: { id: conv } };
  return partner && { pathname: '/contact/[id]', params: { id: partner.id, conv } };
}

/** Opens the page about the group, the person or the shop. */
export function openInfo(chat: OpenChat): void {
  const page = infoPage(chat);
  if (page) router.push(page);
}

async function lockOrUnlock({ conv, t }: OpenChat): Promise<void> {
  await toggleLock({ conversation_id: conv }, t);
  // The chat is already open, so the user should not have to unlock it at once.
  if (isChatLocked(conv)) markLockedChatOpened(conv);
}

function confirmClear(chat: OpenChat): void {
  const { conv, myId, t, hold } = chat;
  const clear = async () => {
    if (!(await changeDetails(chat, () => clearChat(conv, myId)))) return;
    hold({ replyTarget: null, editingMessage: null });
    refresh();
  };
  confirm(t, { title: t.clearChatTitle, message: t.clearChatBody, action: t.clearChat, onConfirm: clear });
}

/** Asks for confirmation before blocking, but not before unblocking. */
export function toggleBlock(chat: OpenChat): void {
  const { partner, partnerInfo, setPartnerInfo, t } = chat;
  if (!partner) return;
  const change = async (blocks: boolean) => {
    if (!(await changeDetails(chat, () => (blocks ? blockUser(partner.id) : unblockUser(partner.id))))) return;
    setPartnerInfo((held) => held && { ...held, blocked_by_me: blocks });
  };
  if (partnerInfo?.blocked_by_me) change(false);
  else {
    confirm(t, {
      title: t.blockTitle(memberName(partner)),
      message: t.blockBody,
      action: t.block,
      onConfirm: () => change(true),
    });
  }
}
