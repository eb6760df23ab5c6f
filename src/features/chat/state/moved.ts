/** Carries what was being answered from one place on the window to the other, when its width changes under an open chat. */
import type { ChatState } from './chatState';

type Answered = Pick<ChatState, 'replyTarget' | 'privateQuote'>;

let left: { conv: string; answered: Answered } | undefined;
let moving = '';

/** The screen of this chat closes. */
export function noteLeft(conv: string, { replyTarget, privateQuote }: ChatState): void {
  left = { conv, answered: { replyTarget, privateQuote } };
}

/** The chat that just closed opens again at once, beside the list or alone. */
export function moveChat(conv: string): void {
  moving = conv;
}

export function takeMoved(conv: string): Answered | undefined {
  const isMoved = moving === conv && left?.conv === conv;
  moving = '';
  return isMoved ? left!.answered : undefined;
}
