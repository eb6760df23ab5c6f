import { lazyViews } from '@/foundation/ui/lazyViews';

export const chatView = lazyViews(() => import('./ui'));
export const ChatScreen = chatView('ChatScreen');
export type { ComposerCore } from './composer/composerCore';
export { MOST_CHATS } from './forward/copies';
export { useForwarding } from './forward/useForwarding';
export { preloadChat } from './loadAhead';
export { E2EFooter, OfflineBanner } from './notices';
export {
  type Attachment,
  aboveInput,
  attachments,
  backdrops,
  bars,
  chatMenu,
  messageMenu,
  overlays,
  rowTexts,
  type Translations,
  trays,
  undeletable,
} from './slots';
export type { ChatPartProps, OpenChat } from './state/chatState';
export { moveChat, useChatPane } from './state/widthChange';
