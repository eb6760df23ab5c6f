/**
 * Parses the body and the meta of each kind of message. Both come from other people's devices, so every parser accepts
 * any input, never throws, and returns null for invalid data. Optional texts of the wrong type are dropped.
 */
import { cutText } from '@/foundation/text/cutText';
import type { Message, MessageMeta } from '@/messaging/types';

type Fields = Record<string, unknown>;

const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

function fieldsOf(body: string | null | undefined): Fields | null {
  try {
    const value: unknown = JSON.parse(body ?? '');
    return isFields(value) ? value : null;
  } catch {
    return null;
  }
}

export const textOf = (value: unknown, longest?: number): string =>
  typeof value === 'string' ? value.slice(0, longest) : '';

/** Drops those of the named fields that are not strings. */
function withTexts(fields: Fields, ...names: string[]): Fields {
  const wrong = names.filter((name) => name in fields && typeof fields[name] !== 'string');
  return wrong.length ? Object.fromEntries(Object.entries(fields).filter(([name]) => !wrong.includes(name))) : fields;
}

export interface PollBody {
  /** The question. */
  q: string;
  /** The options. Votes refer to them by index. */
  o: string[];
  /** Whether a voter may choose more than one option. */
  multi: boolean;
}

export function parsePoll(body: string | null | undefined): PollBody | null {
  const found = fieldsOf(body);
  if (typeof found?.q !== 'string' || !Array.isArray(found.o)) return null;
  return {
    q: found.q.slice(0, 500),
    o: found.o.slice(0, 12).map((option) => textOf(option, 200)),
    multi: found.multi === true,
  };
}

export interface EventBody {
  title: string;
  /** Start time in ms. */
  at: number;
  video?: boolean;
  /** Code of the call link, and the encryption key of the call's media. */
  link?: string;
  lk?: string;
}

/** The latest time that a `Date` can hold; formatting a later one throws. */
const LAST_MOMENT = 8.64e15;

export function parseEvent(body: string | null | undefined): EventBody | null {
  const found = fieldsOf(body);
  if (typeof found?.title !== 'string' || typeof found.at !== 'number' || Math.abs(found.at) > LAST_MOMENT) return null;
  return withTexts(found, 'link', 'lk') as unknown as EventBody;
}

export interface PayBody {
  amount: number;
  currency?: string;
  network: 'mtn' | 'orange';
  /** The mobile-money number to pay. */
  phone: string;
  name?: string;
  note?: string;
}

export function parsePay(body: string | null | undefined): PayBody | null {
  const found = fieldsOf(body);
  if (!Number.isFinite(found?.amount) || (found!.amount as number) <= 0) return null;
  if ((found!.network !== 'mtn' && found!.network !== 'orange') || typeof found!.phone !== 'string') return null;
  return withTexts(found!, 'name', 'note') as unknown as PayBody;
}

export interface MoneyBody {
  /** The payment's id. The payment's database row, not this body, tells what was really paid. */
  pid: string;
  amount: number;
  test?: boolean;
  protect?: boolean;
  what?: string;
  note?: string;
}

export function parseMoney(body: string | null | undefined): MoneyBody | null {
  const found = fieldsOf(body);
  if (typeof found?.pid !== 'string' || !Number.isFinite(found.amount)) return null;
  return withTexts(found, 'what', 'note') as unknown as MoneyBody;
}

export interface OrderBody {
  /** The order's id. */
  oid: string;
  total: number;
  /** Number of items, and the name of the first one. */
  n?: number;
  first?: string;
}

export function parseOrder(body: string | null | undefined): OrderBody | null {
  const found = fieldsOf(body);
  if (typeof found?.oid !== 'string' || !Number.isFinite(found.total)) return null;
  return withTexts(found, 'first') as unknown as OrderBody;
}

/** In degrees; NaN if the body holds no valid position. */
export interface Position {
  lat: number;
  lng: number;
}

export function readPosition(body: string | null | undefined): Position {
  const [lat, lng] = (body ?? '').split(',').map((part) => (part.trim() ? Number(part) : Number.NaN));
  return { lat: lat ?? Number.NaN, lng: lng ?? Number.NaN };
}

type Sent = Partial<Pick<Message, 'body' | 'meta'>>;

interface ContactCard {
  name: string;
  phone: string;
}

export function readContact({ body, meta }: Sent): ContactCard {
  const card = (from: Fields): ContactCard => ({ name: textOf(from.name, 200), phone: textOf(from.phone, 40) });
  if (isFields(meta?.contact)) return card(meta.contact);
  try {
    const value: unknown = JSON.parse(body ?? '""');
    return card(isFields(value) ? value : {});
  } catch {
    return { name: textOf(body, 200), phone: '' };
  }
}

interface StickerMeta {
  animated: boolean;
  /** The sender's own pack that the sticker comes from. */
  pack?: string;
}

export function stickerInfo({ meta }: Sent): StickerMeta {
  const sticker: unknown = meta?.sticker;
  const animated = meta?.mime === 'image/gif';
  if (!isFields(sticker)) return { animated };
  const pack = typeof sticker.pack === 'string' ? cutText(sticker.pack, 60) : undefined;
  return { animated: animated || sticker.animated === true, ...(pack !== undefined && { pack }) };
}

const AUDIO_ENDINGS = new Set(['mp3', 'm4a', 'aac', 'ogg', 'oga', 'opus', 'wav', 'flac', 'amr', '3gp']);

/** Whether a "file" message holds audio. */
export function isAudioFile({ meta }: { meta?: MessageMeta | null }): boolean {
  const mime = textOf(meta?.mime).toLowerCase();
  if (mime.startsWith('audio/')) return true;
  const ending = /\.([^.]*)$/.exec(textOf(meta?.name))?.[1] ?? '';
  return AUDIO_ENDINGS.has(ending.toLowerCase()) && !mime.startsWith('video/');
}

/** The group message that a private reply quotes: its sender's name, the group's name and the text. */
export interface PrivateReplyQuote {
  n: string;
  g?: string;
  t: string;
}

export function privateQuoteOf(meta: MessageMeta | null | undefined): PrivateReplyQuote | null {
  const quote: unknown = meta?.pq;
  if (!isFields(quote) || typeof quote.t !== 'string' || typeof quote.n !== 'string') return null;
  if (quote.g !== undefined && typeof quote.g !== 'string') return null;
  return quote as unknown as PrivateReplyQuote;
}

const STATUS_MARK = '\n\n↩ ';

/** A reply to a status ends with a quote of it, whose heading is in the sender's language: "↩ Status: 📷 Photo". */
export function statusAnswerOf(body: string): { text: string; status: string } | null {
  const at = body.lastIndexOf(STATUS_MARK);
  if (at <= 0) return null;
  const [, status] = /^[^\n:：]{1,40}?(?:: |：)([\s\S]{0,80})$/.exec(body.slice(at + STATUS_MARK.length)) ?? [];
  return status === undefined ? null : { text: body.slice(0, at), status };
}

export type OfficialAccent = 'news' | 'feature' | 'safety' | 'tip';

/** Title, text and button label. */
export interface OfficialBlock {
  t: string;
  b: string;
  c: string;
}

export interface OfficialCard {
  accent: OfficialAccent;
  /** The route that the button opens. */
  cta?: string;
  en?: OfficialBlock;
  fr?: OfficialBlock;
}

const ACCENTS: readonly unknown[] = ['feature', 'safety', 'tip'] satisfies OfficialAccent[];

/** Accepts only a path inside the app: no web address and no parameters. */
const isRoute = (path: unknown): path is string =>
  typeof path === 'string' && /^\/[A-Za-z0-9/_\-[\]]{1,80}$/.test(path) && !path.includes('//');

function blockOf(value: unknown): OfficialBlock | undefined {
  if (!isFields(value)) return undefined;
  const t = textOf(value.t, 80);
  return t ? { t, b: textOf(value.b, 900), c: textOf(value.c, 30) } : undefined;
}

export function parseOfficial(body: string | null | undefined): OfficialCard | null {
  const found = fieldsOf(body);
  const en = blockOf(found?.en);
  const fr = blockOf(found?.fr);
  if (!found || !(en || fr)) return null;
  return {
    accent: ACCENTS.includes(found.accent) ? (found.accent as OfficialAccent) : 'news',
    ...(isRoute(found.cta) && { cta: found.cta }),
    ...(en && { en }),
    ...(fr && { fr }),
  };
}

/** The block for the reader's language. A parsed card always has at least one. */
export function officialBlock({ en, fr }: OfficialCard, lang: string): OfficialBlock {
  return (lang === 'fr' ? (fr ?? en) : (en ?? fr))!;
}

export function officialTitle(body: string | null | undefined, lang: string): string | null {
  const card = parseOfficial(body);
  return card && officialBlock(card, lang).t;
}
