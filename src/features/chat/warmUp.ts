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
export const warmUp: (() => unknown)[] = [
  () => require('@/messages/Bubble'),
  () => require('./list/MessageList'),
  () => require('./composer/Composer'),
  () => require('./screen/ChatScreen'),
  () => (require('react-native-reanimated') as typeof import('react-native-reanimated')).default.View,
  loadNumberRules,
  readLatestChats,
];
