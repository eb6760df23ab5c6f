export { ChatsTab as default } from '@/features/chatlist';
