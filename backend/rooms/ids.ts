import { randomBytes } from 'node:crypto';

/** A new name for a room, a person or a track; clients tell by its first letters what it is. */
export const sidOf = (kind: 'RM' | 'PA' | 'TR') => `${kind}_${randomBytes(9).toString('base64url')}`;
