import type { Dictionary } from '@/i18n/en';
import type { Tone } from '../parts';
import type { TontineDue, TontineRound, TontineView } from '../tontines';

/** Props of the cards that can change the tontine. */
export interface Changeable {
  view: TontineView;
  busy: boolean;
  /** Runs one change at a time and reloads the tontine. Shows an alert if the change fails. */
  change: (work: () => Promise<unknown>, then?: () => void) => void;
}

/** "Round 2 of 12" */
export const roundText = ({ tontine, rounds }: TontineView, n: number, t: Dictionary): string =>
  t.tnRoundOf(n, tontine.roundsTotal ?? rounds.length);

export const receiverText = ({ recipient, recipientName }: TontineRound, myId: string, t: Dictionary): string =>
  recipient === myId ? t.tnYouReceive : t.tnReceiver(recipientName ?? '?');

/** Label and colour for the state of a contribution. */
export function dueState(
  { status, defaulted, fine }: Pick<TontineDue, 'status' | 'defaulted' | 'fine'>,
  t: Dictionary,
): { label: string; tone: Tone } {
  if (status === 'paid') return { label: `✓ ${t.tnPaidOk}`, tone: 'ok' };
  if (defaulted) return { label: t.tnMissed, tone: 'bad' };
  return fine > 0 ? { label: t.tnLateTag, tone: 'bad' } : { label: t.tnPending, tone: 'warn' };
}
