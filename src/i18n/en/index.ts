import { joined, joinedLazily } from '../joined';
import { chatList } from './chatList';
import { messages } from './messages';
import { shared } from './shared';

/** Without what `later.ts` holds the welcome screen and the list of chats can be drawn. */
const en = joinedLazily(
  joined(shared, messages, chatList),
  () => (require('./later') as typeof import('./later')).later,
);

/** What every other language must hold: the same keys, a text for a text, a formatter with the same arguments. */
export type Dictionary = typeof en;

export default en;
