import type { Operations } from '../operations';

export const secureWindow: Partial<Operations> = {};
