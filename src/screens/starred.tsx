import { chatView } from '@/features/chat';

export default chatView('StarredScreen');
