/**
 * The text that stands in place of what somebody wrote: its content sealed under a key of its own, and that key wrapped
 * for each reader by name.
 */
import { fromUtf8, utf8 } from '@/foundation/bytes';
import { LABELS } from '@/foundation/labels';
import { randomBytes } from '@/foundation/random';
import type { Content } from './openedBodies';
import type { WrappedKey, Wraps } from './pairKeys';
import { labelled, open, seal } from './sealing';

export const PREFIX = 'e2e1:';

export const isLocked = (text: string | null | undefined): text is string => !!text?.startsWith(PREFIX);

export interface SealedContent {
  n: string;
  c: string;
}

/** An envelope as one reader sees it. */
export interface OwnEnvelope extends Partial<SealedContent> {
  /** The key id of who locked it. */
  s: string;
  /** The reader's own wrap. */
  wrap?: WrappedKey;
}

const contentLabel = (context: string) => labelled(LABELS.content, context);

/** `context` says what the content belongs to; it opens nowhere else. */
export async function sealContent(content: object, context: string): Promise<{ key: Uint8Array } & SealedContent> {
  const key = randomBytes(32);
  const [n, c] = await seal(key, utf8(JSON.stringify(content)), contentLabel(context));
  return { key, n, c };
}

export async function openContent({ n, c }: Partial<SealedContent>, key: Uint8Array, context: string) {
  const plain = await open(key, [n!, c!], contentLabel(context));
  const value: unknown = JSON.parse(fromUtf8(plain));
  if (typeof value !== 'object' || value === null || Array.isArray(value)) throw new Error('not a content');
  return value as Record<string, unknown>;
}

/** A message opens only in its own chat. */
export const messageContext = (chatId: string): string => LABELS.message + LABELS.separator + chatId;

export async function openMessage(sealed: Partial<SealedContent>, key: Uint8Array, chatId: string): Promise<Content> {
  const { b, m } = await openContent(sealed, key, messageContext(chatId));
  const isObject = typeof m === 'object' && m !== null && !Array.isArray(m);
  return { b: typeof b === 'string' ? b : '', m: isObject ? (m as Content['m']) : {} };
}

export const writeEnvelope = (s: string, { n, c }: SealedContent, k: Wraps): string =>
  PREFIX + JSON.stringify({ v: 1, s, n, c, k });

const isWrap = (value: unknown): value is WrappedKey =>
  Array.isArray(value) && value.length >= 3 && value.every((part) => typeof part === 'string');

/**
 * Null for a text that is no envelope. In a chat of hundreds nearly all of it is for others, and reading that would take
 * ten times as long as opening the message; so the reader's part is cut out.
 */
export function readEnvelope(text: string, reader: string): OwnEnvelope | null {
  try {
    const others = text.indexOf(',"k":{');
    // Not as this app writes it, or cut.
    if (others < 0 || !text.endsWith(']}}')) {
      const { k, ...head } = JSON.parse(text.slice(PREFIX.length));
      return checked(head, Object.hasOwn(k ?? {}, reader) ? k[reader] : undefined);
    }
    const head = JSON.parse(`${text.slice(PREFIX.length, others)}}`);
    const name = `"${reader}":`;
    const own = text.indexOf(`${name}[`, others);
    return checked(head, own < 0 ? undefined : JSON.parse(text.slice(own + name.length, text.indexOf(']', own) + 1)));
  } catch {
    return null;
  }
}

function checked({ s, n, c }: Record<string, unknown>, wrap: unknown): OwnEnvelope {
  const text = (value: unknown) => (typeof value === 'string' ? value : undefined);
  return { s: text(s) ?? '', n: text(n), c: text(c), wrap: isWrap(wrap) ? wrap : undefined };
}
