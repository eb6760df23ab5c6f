import type { Operations } from '../operations';

export const phoneSettings: Partial<Operations> = {};
