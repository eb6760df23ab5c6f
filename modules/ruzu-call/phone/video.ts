import type { Operations } from '../operations';

export const videoWork: Partial<Operations> = {};
