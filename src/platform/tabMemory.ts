import type { TabMemory } from './types';

/** A phone's app has no page that could be loaded again. */
export const tabMemory: TabMemory = { read: () => null, write() {} };
