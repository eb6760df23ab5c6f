/**
 * Parses the formatting that people type into their messages: *bold*, _italic_, ~struck~, __underlined__, `code` and
 * ```blocks```. Texts are untrusted, so parsing time must stay proportional to their length.
 */
interface FormatFlags {
  b?: true;
  i?: true;
  s?: true;
  u?: true;
}

export interface FormatSegment extends FormatFlags {
  text: string;
  /** Code, which has no other format. */
  mono?: true;
}

const CODE = /```([\s\S]+?)```|`([^`\n]+)`/g;

/** Characters that may touch a marker on its outside: white space, brackets, quotation marks and punctuation. */
const EDGE = String.raw`[\s()[\]{}"'.,!?;:<>]`;
const isEdge = new RegExp(EDGE);

interface Marking {
  opener: RegExp;
  /** A character that can't stand right before the closing marker. */
  notLast: RegExp;
}

const UNDERLINE: Marking = { opener: new RegExp(String.raw`(?:^|${EDGE})(__)(?=\S)`, 'g'), notLast: /[\s_]/ };
const OTHERS: Marking = { opener: new RegExp(String.raw`(?:^|${EDGE})([*_~])(?=\S)`, 'g'), notLast: /\s/ };

const FLAGS: Record<string, FormatFlags> = { __: { u: true }, '*': { b: true }, _: { i: true }, '~': { s: true } };

/** Limit for nested formatting. Markers nested deeper are shown as typed. */
const DEEPEST = 16;

/** Index of the nearest closing marker on the line, or -1. */
function closerOf(text: string, marker: string, from: number, lineEnd: number, notLast: RegExp): number {
  let at = text.indexOf(marker, from + 1);
  while (at !== -1 && at < lineEnd) {
    const next = text[at + marker.length];
    if ((next === undefined || isEdge.test(next)) && !notLast.test(text[at - 1]!)) return at;
    at = text.indexOf(marker, at + 1);
  }
  return -1;
}

/** Calls `piece` for each part of the text: plain text without a marker, the inside of a formatted span with it. */
function cutSpans(text: string, { opener, notLast }: Marking, piece: (text: string, marker?: string) => void): void {
  const openers = new RegExp(opener);
  /**
   * If a marker has no closing partner on a line, no later one on that line has. Skipping them keeps parsing linear.
   */
  const lonelyUntil = new Map<string, number>();
  let lineEnd = -1;
  let done = 0;
  for (let found = openers.exec(text); found; found = openers.exec(text)) {
    const marker = found[1]!;
    const inside = openers.lastIndex;
    if (inside <= (lonelyUntil.get(marker) ?? -1)) continue;
    if (inside > lineEnd) {
      lineEnd = text.indexOf('\n', inside);
      if (lineEnd === -1) lineEnd = text.length;
    }
    const closer = closerOf(text, marker, inside, lineEnd, notLast);
    if (closer === -1) {
      lonelyUntil.set(marker, lineEnd);
      continue;
    }
    piece(text.slice(done, inside - marker.length));
    piece(text.slice(inside, closer), marker);
    done = closer + marker.length;
    openers.lastIndex = done;
  }
  piece(text.slice(done));
}

export function parseFormat(text: string, inherited: FormatFlags = {}): FormatSegment[] {
  const segments: FormatSegment[] = [];
  const add = (piece: string, flags: FormatFlags) => {
    if (piece) segments.push({ ...flags, text: piece });
  };
  const walk = (whole: string, flags: FormatFlags, depth: number): void => {
    if (depth > DEEPEST) {
      add(whole, flags);
      return;
    }
    const inner = (inside: string, marker: string) => walk(inside, { ...flags, ...FLAGS[marker] }, depth + 1);
    // Underlines are cut out first, so the other markers never reach across one.
    cutSpans(whole, UNDERLINE, (part, underline) => {
      if (underline) inner(part, underline);
      else cutSpans(part, OTHERS, (piece, marker) => (marker ? inner(piece, marker) : add(piece, flags)));
    });
  };
  let done = 0;
  for (const code of text.matchAll(CODE)) {
    walk(text.slice(done, code.index), inherited, 0);
    segments.push({ text: code[1] ?? code[2]!, mono: true });
    done = code.index + code[0].length;
  }
  walk(text.slice(done), inherited, 0);
  return segments;
}

/** The text without its formatting markers; list and quote signs stay. */
export const plainText = (text: string): string =>
  parseFormat(text)
    .map((segment) => segment.text)
    .join('');
