/** The chat on the screen, whose messages need no notification. */
import { RuzuCall } from '@/foundation/phone/companion';
import { appState } from '@/platform/appState';

let open: string | null = null;

/** The chat screen passes its chat when it gets the focus, and null when the user leaves it. */
export function setOpenChat(conv: string | null): void {
  open = conv;
  RuzuCall.setOpenChat(conv);
}

/** Null while the app is in the background. The chat is still open when the user returns. */
export const chatInSight = (): string | null => (appState.appPhase() === 'active' ? open : null);
