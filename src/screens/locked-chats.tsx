export { LockedChatsScreen as default } from '@/features/chatlist/LockedChatsScreen';
