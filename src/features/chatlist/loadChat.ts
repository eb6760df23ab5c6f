import { activeUid } from '@/foundation/stores/account';
import { isChatLocked } from '@/keys/lockedChats';
import { chatList } from '@/messaging/list/chatList';
import { AT_HAND, readAhead } from '@/messaging/room/roomCache';
import { loadNumberRules } from '@/session/phoneNumbers';

/** The chats at the top of the list are those that are opened. */
function readLatestChats(): void {
  const uid = activeUid();
  const latest = chatList.get().chats?.slice(0, AT_HAND) ?? [];
  for (const { conversation_id: conv } of latest.reverse()) if (uid && !isChatLocked(conv)) readAhead(uid, conv);
}

/** What the screen of a chat is made of, in pieces so short that a tap need not wait for one. */
const pieces = [
  () => require('@/messages/Bubble'),
  () => require('@/features/chat/list/MessageList'),
  () => require('@/features/chat/composer/Composer'),
  () => require('@/features/chat/screen/ChatScreen'),
  () => (require('react-native-reanimated') as typeof import('react-native-reanimated')).default.View,
  loadNumberRules,
  readLatestChats,
];

/** Loads it while the list stands, so that the first chat opens as fast as the others. Returns the way to stop. */
export function loadChat(): () => void {
  const next = () => {
    pieces.shift()?.();
    if (pieces.length) timer = setTimeout(next, 100);
  };
  let timer = setTimeout(next, 1000);
  return () => clearTimeout(timer);
}
