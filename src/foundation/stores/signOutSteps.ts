/** What each area clears when an account leaves this device. `session/signOut.ts` runs the steps. */

/** In the order in which they run; the steps of one line run side by side. */
export const SIGN_OUT_ORDER = [
  ['liveLocation'],
  /** Ends the account's live locations on the backend. */
  ['liveShares'],
  ['keys'],
  /** Keys that only a browser must not keep. */
  ['webSecrets'],
  ['stickerKeys'],
  ['nativeKeys'],
  ['push', 'presence'],
  ['notifications'],
  ['outbox'],
  ['stars'],
  ['statusPrivacy'],
  ['drafts'],
  ['chatCaches', 'translations', 'actionQueue', 'reminders'],
  ['linkedComputer'],
  ['contacts'],
  ['searchIndex'],
  ['unlockedMedia'],
] as const;
export type SignOutStep = (typeof SIGN_OUT_ORDER)[number][number];

type Step = (uid: string | null) => unknown;
export const signOutSteps = new Map<SignOutStep, Step>();

export const onSignOut = {
  /** `step` gets the id of the account that leaves, if there is one. It may fail or hang without harm to the others. */
  add(name: SignOutStep, step: Step): void {
    signOutSteps.set(name, step);
  },
};
