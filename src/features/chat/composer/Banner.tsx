import { Icon } from '@/foundation/ui/icons/Icon';
import { colors } from '@/foundation/ui/theme';
import type { Message } from '@/messaging/types';
import { wordsOf } from '../menus/messageActions';
import type { ChatPartProps } from '../state/chatState';
import type { ComposerCore } from './composerCore';
import { Strip } from './Strip';

/** Shows which message the user is replying to or editing. */
export function Banner({ chat, composer }: ChatPartProps & { composer: ComposerCore }) {
  const { t, state, hold, senderName, messagesById } = chat;
  const edited = state.use(({ editingMessage }) => editingMessage);
  const target = state.use(({ replyTarget }) => replyTarget);
  const quote = state.use(({ privateQuote }) => privateQuote);

  const wordsNow = (held: Message) => wordsOf(messagesById.get(held.id) ?? held, chat);
  const answered = () => {
    if (target) return { title: senderName(target.sender_id), text: wordsNow(target) };
    return quote && { title: quote.g ? `${quote.n} · ${quote.g}` : quote.n, text: quote.t };
  };
  const shown = edited ? { title: t.editMessage, text: wordsNow(edited) } : answered();
  if (!shown) return null;
  return (
    <Strip
      {...shown}
      sign={<Icon name={edited ? 'edit' : 'reply'} size={20} color={colors.primary} />}
      closeLabel={t.cancel}
      onClose={() => (edited ? composer.cancelEdit() : hold({ replyTarget: null, privateQuote: null }))}
    />
  );
}
