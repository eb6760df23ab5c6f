import { randomBytes } from 'node:crypto';

/** A new id for a room, a person or a track. Clients recognise the type by its first letters. */
export const sidOf = (kind: 'RM' | 'PA' | 'TR') => `${kind}_${randomBytes(9).toString('base64url')}`;
