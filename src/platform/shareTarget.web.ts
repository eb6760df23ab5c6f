import type { ShareTarget } from './types';

/** Other apps can't share anything to a page. */
export const shareTarget: ShareTarget = { onShare: () => () => {}, lostMedia: async () => [] };
