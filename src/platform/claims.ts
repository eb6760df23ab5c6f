import type { Claims } from './types';

/** A phone runs only one instance of the app, so every claim succeeds. */
export const claims: Claims = { isAlone: true, claim: async () => true, onOtherEnded() {} };
