import type { Message, MessageMeta } from './types';

/** These fields end up in arithmetic and strings, where a crafted object would throw. */
const TYPES: readonly [key: keyof MessageMeta, type: 'number' | 'string'][] = [
  ['fwd', 'number'],
  ['parts', 'number'],
  ['size', 'number'],
  ['album', 'string'],
  ['fk', 'string'],
  ['mime', 'string'],
  ['name', 'string'],
  ['thumb', 'string'],
  ['tk', 'string'],
];

/** Removes fields of the wrong type, because the meta comes from another person's device. */
export function sanitizeMeta(message: Message): Message {
  const wrong = TYPES.filter(([key, type]) => message.meta?.[key] !== undefined && typeof message.meta[key] !== type);
  if (!wrong.length) return message;
  const meta = { ...message.meta };
  for (const [key] of wrong) delete meta[key];
  return { ...message, meta };
}
