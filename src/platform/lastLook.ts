import type { LastLook } from './types';

/** A phone shows its own splash screen until the app has rendered. */
export const lastLook: LastLook = { keep: () => () => {}, hide() {}, forget() {} };
