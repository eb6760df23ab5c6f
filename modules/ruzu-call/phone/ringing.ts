import type { Operations } from '../operations';

export const ringing: Partial<Operations> = {};
