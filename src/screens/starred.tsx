export { StarredScreen as default } from '@/features/chat/starred/StarredScreen';
