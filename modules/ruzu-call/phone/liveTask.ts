/** Under this name the phone tells where it is. The entry file answers to it, so it loads nothing else. */
export const LIVE_TASK = 'RuzuLive';
