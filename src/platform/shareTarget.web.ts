import type { ShareTarget } from './types';

/** Other apps can't hand anything to a page. */
export const shareTarget: ShareTarget = { onShare: () => () => {} };
