/** Puts formatting markers around the selection or before its lines. */
import type { TextStyle } from 'react-native';
import { fonts } from '@/foundation/ui/theme';
import type { Dictionary } from '@/i18n/en';

export interface Selection {
  start: number;
  end: number;
}

export interface Formatted {
  text: string;
  /** The new cursor position. */
  caret: number;
}

type Format = (text: string, selection: Selection) => Formatted;

/** Leaves spaces at both ends outside, because markers have no effect next to a space. */
const wrap =
  (sign: string): Format =>
  (text, { start, end }) => {
    const selected = text.slice(start, end);
    const from = start + selected.length - selected.trimStart().length;
    const words = selected.trim();
    const to = from + words.length;
    return { text: text.slice(0, from) + sign + words + sign + text.slice(to), caret: to + 2 * sign.length };
  };

/** Puts a list or quote marker before each line, replacing the one it has. */
const eachLine =
  (mark: (line: number) => string): Format =>
  (text, { start, end }) => {
    const from = text.slice(0, start).lastIndexOf('\n') + 1;
    const lineEnd = text.indexOf('\n', end - 1);
    const to = lineEnd < 0 ? text.length : lineEnd;
    const block = text
      .slice(from, to)
      .split('\n')
      .map((line, index) => mark(index + 1) + line.replace(/^([*\->] |\d+\. )/, ''))
      .join('\n');
    return { text: text.slice(0, from) + block + text.slice(to), caret: from + block.length };
  };

export interface FormatButton {
  label: string;
  spoken: Extract<keyof Dictionary, `fmt${string}`>;
  format: Format;
  look?: TextStyle;
}

export const FORMAT_BUTTONS: readonly FormatButton[] = [
  { label: 'B', spoken: 'fmtBold', format: wrap('*'), look: { fontFamily: fonts.bodyBold } },
  { label: 'I', spoken: 'fmtItalic', format: wrap('_'), look: { fontStyle: 'italic' } },
  { label: 'U', spoken: 'fmtUnderline', format: wrap('__'), look: { textDecorationLine: 'underline' } },
  { label: 'S', spoken: 'fmtStrike', format: wrap('~'), look: { textDecorationLine: 'line-through' } },
  { label: '</>', spoken: 'fmtCode', format: wrap('`'), look: { fontFamily: 'monospace' } },
  { label: '•', spoken: 'fmtList', format: eachLine(() => '- ') },
  { label: '1.', spoken: 'fmtNumbered', format: eachLine((line) => `${line}. `) },
  { label: '❝', spoken: 'fmtQuote', format: eachLine(() => '> ') },
];
