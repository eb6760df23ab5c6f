export { NewChatScreen as default } from '@/features/people/NewChatScreen';
