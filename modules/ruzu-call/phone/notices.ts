import type { Operations } from '../operations';

export const notices: Partial<Operations> = {};
