import type { OpenChat } from '@/features/chat';

/** Not while old messages are looked at: the latest are not at hand then. */
export const mayBeSummarised = ({ room: { details, isPast } }: OpenChat): boolean =>
  !!details && !details.advPrivacy && details.kind !== 'business' && !isPast;
