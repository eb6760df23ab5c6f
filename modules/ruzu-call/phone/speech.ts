import type { Operations } from '../operations';

export const speech: Partial<Operations> = {};
