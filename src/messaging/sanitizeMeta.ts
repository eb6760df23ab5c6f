import type { Message, MessageMeta } from './types';

/** Readers count with these and put them into texts, which throws for an object that was made for it. */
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

/** The meta is written by somebody else's device: the same message without the keys that hold something of another type. */
export function sanitizeMeta(message: Message): Message {
  const wrong = TYPES.filter(([key, type]) => message.meta?.[key] !== undefined && typeof message.meta[key] !== type);
  if (!wrong.length) return message;
  const meta = { ...message.meta };
  for (const [key] of wrong) delete meta[key];
  return { ...message, meta };
}
