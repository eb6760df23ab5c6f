export { ChatRoute as default } from '@/features/chatlist';
