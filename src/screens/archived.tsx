export { ArchivedScreen as default } from '@/features/chatlist/ArchivedScreen';
