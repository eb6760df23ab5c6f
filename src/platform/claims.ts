import type { Claims } from './types';

/** The phone runs the app once. */
export const claims: Claims = { claim: async () => true, onOtherEnded() {} };
