import type { Operations } from '../operations';

export const smsCode: Partial<Operations> = {};
