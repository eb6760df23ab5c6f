/**
 * What somebody chose in a call, for as long as the app runs: a room that is rebuilt after a failure goes on as they left it.
 */

export interface CallChoices {
  micOff: boolean;
  camOff: boolean;
  held: boolean;
  /** What comes back when a held call is resumed. */
  beforeHold: { mic: boolean; camera: boolean };
  /** When this phone first saw the call answered; the clock of the call counts from it. */
  since: number | null;
}

const NONE: CallChoices = {
  micOff: false,
  camOff: false,
  held: false,
  beforeHold: { mic: true, camera: false },
  since: null,
};
const MOST = 8;

const choices = new Map<string, CallChoices>();

export const callChoices = (key: string): CallChoices => choices.get(key) ?? NONE;

export function rememberChoices(key: string, change: Partial<CallChoices>): void {
  choices.set(key, { ...callChoices(key), ...change });
  // A map keeps the order in which keys first came.
  for (const oldest of choices.keys()) {
    if (choices.size <= MOST) break;
    choices.delete(oldest);
  }
}

export function forgetCallChoices(callId?: string | null): void {
  if (callId) choices.delete(callId);
}
