import type { Operations } from '../operations';

export const liveLocation: Partial<Operations> = {};
