import type { OpenChat } from '@/features/chat';

/** False while the user reads old messages, because the latest ones are not loaded then. */
export const mayBeSummarised = ({ room: { details, isPast } }: OpenChat): boolean =>
  !!details && !details.advPrivacy && details.kind !== 'business' && !isPast;
