import type { TabMemory } from './types';

/** Only pages can be reloaded, so a phone needs no such memory. */
export const tabMemory: TabMemory = { read: () => null, write() {} };
