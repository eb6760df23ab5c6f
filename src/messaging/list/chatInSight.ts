/** Which chat is on the screen: its messages need no notification. */
import { RuzuCall } from '@/foundation/phone/companion';
import { appState } from '@/platform/appState';

let open: string | null = null;

/** The chat screen names its chat when it comes to the front, and null when it is left. */
export function setOpenChat(conv: string | null): void {
  open = conv;
  RuzuCall.setOpenChat(conv);
}

/** Null while the app is not in front; the chat is still open when it comes back. */
export const chatInSight = (): string | null => (appState.appPhase() === 'active' ? open : null);
