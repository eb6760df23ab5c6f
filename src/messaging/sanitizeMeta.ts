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
  const { meta: given } = message;
  const wrong = TYPES.flatMap(([key, type]) => (given?.[key] !== undefined && typeof given[key] !== type ? key : []));
  // An automatic reply is only words. With a quote, the backend could have it repeat what somebody never said.
  if (given?.auto === true && (given.pq || given.link)) wrong.push('pq', 'link');
  if (!wrong.length) return message;
  const meta = { ...given };
  for (const key of wrong) delete meta[key];
  return { ...message, meta };
}
