import type { ComposerCore } from '@/features/chat';
import { NothingYet } from '@/foundation/ui/lazyViews';
import { sellerView } from '../index';

const ReplyOffer = sellerView('ReplyOffer', NothingYet);

/** Loads the suggestions only when a message starts with a slash, which few users ever type. */
export function ReplyOfferSlot({ composer }: { composer: ComposerCore }) {
  const typed = composer.writer.writing.use(({ text }) => (text.startsWith('/') ? text : ''));
  if (!typed) return null;
  const pick = (text: string) => {
    composer.writer.insert(text);
    composer.focus();
  };
  return <ReplyOffer typed={typed} onPick={pick} />;
}
