import type { Operations } from '../operations';

export const translation: Partial<Operations> = {};
