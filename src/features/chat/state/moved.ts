/** Carries what was being answered or edited from one place on the window to the other, when its width changes under an open chat. */
import type { ChatState } from './chatState';

type Held = Pick<ChatState, 'replyTarget' | 'privateQuote' | 'editingMessage'>;

let left: { conv: string; held: Held } | undefined;
let moving = '';

/** The screen of this chat closes. */
export function noteLeft(conv: string, { replyTarget, privateQuote, editingMessage }: ChatState): void {
  left = { conv, held: { replyTarget, privateQuote, editingMessage } };
}

/** The chat that just closed opens again at once, beside the list or alone. */
export function moveChat(conv: string): void {
  moving = conv;
}

/** Asked while rendering, and again when React begins the same render anew: it must not change anything. */
export const movedAlong = (conv: string): Held | undefined =>
  moving === conv && left?.conv === conv ? left.held : undefined;

/** A chat is on the window: the next one that opens was not moved. */
export function noteOpened(): void {
  moving = '';
}
