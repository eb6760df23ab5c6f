/** Keeps what the user replies to or edits when a new window width moves an open chat beside the list, or back. */
import type { ChatState } from './chatState';

type Held = Pick<ChatState, 'replyTarget' | 'privateQuote' | 'editingMessage'>;

let left: { conv: string; held: Held } | undefined;
let moving = '';

/** Call this when the screen of a chat closes. */
export function rememberState(conv: string, { replyTarget, privateQuote, editingMessage }: ChatState): void {
  left = { conv, held: { replyTarget, privateQuote, editingMessage } };
}

/** Call this for a chat that closes and at once opens again, beside the list or on its own screen. */
export function moveChat(conv: string): void {
  moving = conv;
}

/** Called during render, and again if React restarts that render, so it must not change anything. */
export const stateToRestore = (conv: string): Held | undefined =>
  moving === conv && left?.conv === conv ? left.held : undefined;

/** Call this when a chat is on the screen. The next one that opens was not moved. */
export function endMove(): void {
  moving = '';
}
