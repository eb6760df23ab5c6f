/**
 * The format of encrypted texts. An envelope holds the content, encrypted with its own random key, and that key wrapped
 * for each reader, by user id.
 */
import { fromUtf8, utf8 } from '@/foundation/text/bytes';
import { LABELS } from '@/foundation/text/labels';
import { randomBytes } from '@/foundation/text/random';
import type { Content } from './openedBodies';
import type { WrappedKey, Wraps } from './pairKeys';
import { labelsOf, open, seal } from './sealing';

export const PREFIX = 'e2e1:';

export const isLocked = (text: string | null | undefined): text is string => !!text?.startsWith(PREFIX);

interface SealedContent {
  n: string;
  c: string;
}

/** The parts of an envelope that one reader needs. */
export interface OwnEnvelope extends Partial<SealedContent> {
  /** Key id of the sender. */
  s: string;
  /** The content key, wrapped for this reader. */
  wrap?: WrappedKey;
}

const contentLabel = labelsOf(LABELS.content);
const messageLabel = labelsOf(LABELS.content, LABELS.message);

/** `context` names what the content belongs to. Decrypting with another context fails. */
export async function sealContent(content: object, context: string): Promise<{ key: Uint8Array } & SealedContent> {
  const key = randomBytes(32);
  const [n, c] = await seal(key, utf8(JSON.stringify(content)), contentLabel(context));
  return { key, n, c };
}

function parseContent(plain: Uint8Array): Record<string, unknown> {
  const value: unknown = JSON.parse(fromUtf8(plain));
  if (typeof value !== 'object' || value === null || Array.isArray(value)) throw new Error('not a content');
  return value as Record<string, unknown>;
}

export const openContent = async ({ n, c }: Partial<SealedContent>, key: Uint8Array, context: string) =>
  parseContent(await open(key, [n!, c!], contentLabel(context)));

/** Binds a message to its chat: copied into another chat, it can't be decrypted. */
export const messageContext = (chatId: string): string => LABELS.message + LABELS.separator + chatId;

export async function openMessage({ n, c }: Partial<SealedContent>, key: Uint8Array, chatId: string): Promise<Content> {
  const { b, m, i, r, k, p, o } = parseContent(await open(key, [n!, c!], messageLabel(chatId)));
  const isObject = typeof m === 'object' && m !== null && !Array.isArray(m);
  const content: Content = { b: typeof b === 'string' ? b : '', m: isObject ? (m as Content['m']) : {} };
  // Missing in messages of older versions.
  if (typeof i !== 'string') return content;
  const columns = { ...(typeof k === 'string' && { k, p: typeof p === 'string' ? p : '', o: o === true }) };
  return { ...content, i, r: typeof r === 'string' ? r : null, ...columns };
}

export const writeEnvelope = (s: string, { n, c }: SealedContent, k: Wraps): string =>
  PREFIX + JSON.stringify({ v: 1, s, n, c, k });

const KEYS = ',"k":{';

/** Whether the text came without any wrapped key. See `messageKeys`. */
export const lacksKeys = (text: string | null | undefined): boolean =>
  !!text?.startsWith(`${PREFIX}{`) && text.endsWith('}') && !text.includes(KEYS);

/** Adds one reader's wrapped key, in the form `"id":[…]`, to a text without any. */
export const withKey = (text: string, key: string): string => `${text.slice(0, -1)}${KEYS}${key}}}`;

/** The part of an envelope that is the same however many keys it came with. */
export function contentPart(text: string): string {
  const end = text.indexOf(KEYS);
  return text.slice(0, end < 0 ? -1 : end);
}

const isWrap = (value: unknown): value is WrappedKey =>
  Array.isArray(value) && value.length >= 3 && value.every((part) => typeof part === 'string');

const HEAD = /^e2e1:\{"v":1,"s":"(\w*)","n":"([\w+/]*)","c":"([\w+/=]*)","k":\{/;
const WRAP = /":\["(\w*)","([\w+/]*)","([\w+/]*)"\]/y;

/**
 * Fast path: extracts one reader's part from an envelope that this app wrote. In a chat of hundreds, most of the text
 * is wraps for others, and parsing them takes ten times as long as decrypting the message.
 */
function extractOwnPart(text: string, reader: string): OwnEnvelope | null {
  const head = text.endsWith(']}}') && HEAD.exec(text);
  if (!head) return null;
  const at = text.indexOf(reader, head[0].length);
  WRAP.lastIndex = at + reader.length;
  const wrap = text[at - 1] === '"' && WRAP.exec(text);
  return wrap ? { s: head[1]!, n: head[2], c: head[3], wrap: [wrap[1]!, wrap[2]!, wrap[3]!] } : null;
}

/** Null when the text is not an envelope. */
export function readEnvelope(text: string, reader: string): OwnEnvelope | null {
  try {
    return extractOwnPart(text, reader) ?? parseWhole(text, reader);
  } catch {
    return null;
  }
}

function parseWhole(envelope: string, reader: string): OwnEnvelope {
  const { s, n, c, k } = JSON.parse(envelope.slice(PREFIX.length));
  const wrap: unknown = Object.hasOwn(k ?? {}, reader) ? k[reader] : undefined;
  const text = (value: unknown) => (typeof value === 'string' ? value : undefined);
  return { s: text(s) ?? '', n: text(n), c: text(c), wrap: isWrap(wrap) ? wrap : undefined };
}
