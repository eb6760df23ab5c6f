import { lazyViews } from '@/foundation/ui/lazyViews';

export const chatView = lazyViews(() => import('./ui'));
export const ChatScreen = chatView('ChatScreen');
export { loadChatAhead } from './loadAhead';
export { E2EFooter, OfflineBanner } from './notices';
export {
  type Attachment,
  attachments,
  backdrops,
  chatMenu,
  overlays,
} from './slots';
