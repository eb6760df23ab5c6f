import type { StatusContent } from './types';

const isText = (value: unknown) => typeof value === 'string';
const isFlag = (value: unknown) => value === true;
/** Sizes, durations and indexes. A negative duration would end a status before it starts. */
const isAmount = (value: unknown) => Number.isFinite(value) && (value as number) >= 0;

const CHECKS: Record<keyof StatusContent, (value: unknown) => boolean> = {
  text: isText,
  bg: isText,
  font: isAmount,
  au: isFlag,
  w: isAmount,
  h: isAmount,
  ms: isAmount,
  fk: isText,
  parts: isAmount,
  rp: isText,
  ro: (value) => Array.isArray(value) && value.every(isText),
  xr: isFlag,
  xf: isFlag,
  xo: isFlag,
  ns: isFlag,
};

/** Drops invalid fields, because the content comes from another user's device. */
export function sanitizeContent(content: unknown): StatusContent {
  const fields = Object.entries(content ?? {}).filter(
    ([key, value]) => Object.hasOwn(CHECKS, key) && CHECKS[key as keyof StatusContent](value),
  );
  return Object.fromEntries(fields);
}
