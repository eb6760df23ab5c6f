import { loadNumberRules } from '@/session/phoneNumbers';

/** What the screen of a chat is made of, in pieces so short that a tap need not wait for one. */
const pieces = [
  () => require('@/messages/Bubble'),
  () => require('@/features/chat/MessageList'),
  () => require('@/features/chat/composer/Composer'),
  () => require('@/features/chat/ChatScreen'),
  () => (require('react-native-reanimated') as typeof import('react-native-reanimated')).default.View,
  loadNumberRules,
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
