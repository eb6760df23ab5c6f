import { Fragment, memo, type ReactNode } from 'react';
import { Platform, type StyleProp, StyleSheet, Text, type TextStyle } from 'react-native';
import { type FormatSegment, parseFormat } from '@/foundation/text/richText';
import { Run, Words } from '@/foundation/ui/kit';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { splitLinks } from '@/messaging/linkPreview';
import { type Ink, inkOf } from './ink';
import { openLink } from './openLink';

/** Longer texts render unformatted: their many small pieces would block the whole list. */
const LONGEST_FORMATTED = 20_000;

/** Texts with more pieces than this render unformatted too, however short they are. */
const MOST_PIECES = 600;

/** Longer lines are hard to read in a wide window. */
export const MAX_TEXT_WIDTH = fs(560);

/** Matches any text that may contain a format, list, quote, mention or link. Other texts skip the parser. */
const MAY_HAVE_PIECES = /[*_~`>@]|^- |^\d{1,3}\. |:\/\/|www\./im;

const HAS_LINES = /^(?:[*-] |\d{1,3}\. |> )/m;

interface RichTextProps {
  text: string;
  style?: StyleProp<TextStyle>;
  /** True for text on the user's own bubble. */
  mine?: boolean;
  /** Names that count as mentions after an "@". */
  mentionNames?: readonly string[];
  /** The search term to highlight. */
  highlight?: string;
  /** Links capture the touch, so they must handle the bubble's long press themselves. */
  onLongPress?: () => void;
  /** Invisible text after the last word, which reserves room for the time. */
  room?: string;
}

interface Pen extends Pick<RichTextProps, 'highlight' | 'onLongPress'> {
  ink: Ink;
  names: readonly string[];
}

/** Renders a text with its formatting, lists, quotes, links, mentions and search matches. */
export const RichText = memo(function RichText(props: RichTextProps) {
  const { text, style, mine = false, mentionNames, room, highlight, onLongPress } = props;
  // Fast path: most texts are plain words.
  if (!highlight && !MAY_HAVE_PIECES.test(text)) {
    if (!room) return <Words style={style}>{text}</Words>;
    return (
      <Words style={styles.small}>
        <Run style={style}>{text}</Run>
        <Run aria-hidden style={styles.room}>
          {room}
        </Run>
      </Words>
    );
  }
  const names = text.includes('@') ? longestFirst(mentionNames) : [];
  const pen = { ink: inkOf(mine), names, highlight, onLongPress };
  const drawn =
    text.length > LONGEST_FORMATTED ? text : inLines(text) ? <Lines text={text} pen={pen} /> : formatted(text, pen);
  if (!room) return <Text style={style}>{drawn}</Text>;
  // The outer text has a small font, so that a placeholder that wraps to a new line adds little height. It sets no line
  // height, because Android shrinks a line with two line heights to the smaller one.
  return (
    <Text style={styles.small}>
      <Text style={style}>{drawn}</Text>
      <Text aria-hidden style={styles.room}>
        {room}
      </Text>
    </Text>
  );
});

const inLines = (text: string) => HAS_LINES.test(text) && !text.includes('```');

const sorted = new WeakMap<readonly string[], readonly string[]>();

/**
 * Sorted so that a longer name wins over a shorter one that it begins with. Cached, because every bubble of a chat
 * passes the same list.
 */
function longestFirst(names: readonly string[] = []): readonly string[] {
  let found = sorted.get(names);
  if (!found) {
    found = names.filter(Boolean).sort((a, b) => b.length - a.length);
    sorted.set(names, found);
  }
  return found;
}

function Lines({ text, pen }: { text: string; pen: Pen }) {
  return text.split('\n').map((line, index) => (
    <Fragment key={index}>
      {index > 0 && '\n'}
      {lineOf(line, pen)}
    </Fragment>
  ));
}

function lineOf(line: string, pen: Pen): ReactNode {
  const [, number, item] = /^(?:[*-]|(\d{1,3})\.) (.*)$/.exec(line) ?? [];
  if (item !== undefined) {
    return (
      <>
        {number ? `  ${number}. ` : '  •  '}
        {formatted(item, pen)}
      </>
    );
  }
  if (!line.startsWith('>')) return formatted(line, pen);
  return (
    <Text style={[styles.quote, { color: pen.ink.soft }]}>
      <Text style={[styles.upright, { color: pen.ink.accent }]}>┃ </Text>
      {formatted(line.replace(/^> ?/, ''), pen)}
    </Text>
  );
}

function formatted(text: string, pen: Pen): ReactNode {
  const segments = parseFormat(text);
  if (segments.length > MOST_PIECES) return text;
  return segments.map((segment, index) => <Fragment key={index}>{segmentOf(segment, pen)}</Fragment>);
}

function segmentOf(segment: FormatSegment, pen: Pen): ReactNode {
  const { text, mono, b, i, s, u } = segment;
  if (mono) return <Text style={[styles.code, { backgroundColor: pen.ink.code }]}>{text}</Text>;
  const found = splitLinks(text);
  if (found.length > MOST_PIECES) return text;
  const pieces = found.map((piece, index) =>
    piece.url ? (
      <Text
        key={index}
        role="link"
        style={[styles.link, { color: pen.ink.link }]}
        onPress={() => openLink(piece.url!)}
        onLongPress={pen.onLongPress}
      >
        {piece.text}
      </Text>
    ) : (
      <Fragment key={index}>{withMentions(piece.text, pen)}</Fragment>
    ),
  );
  if (!(b || i || s || u)) return pieces;
  return <Text style={[b && styles.bold, i && styles.italic, (s || u) && lineStyle(s, u)]}>{pieces}</Text>;
}

const lineStyle = (struck?: true, under?: true) =>
  struck && under ? styles.struckUnder : struck ? styles.struck : styles.under;

function withMentions(text: string, { ink, names, highlight }: Pen): ReactNode {
  const parts: ReactNode[] = [];
  const addPlain = (piece: string) => {
    if (piece) parts.push(<Highlighted key={parts.length} text={piece} word={highlight} />);
  };
  let done = 0;
  let at = names.length ? text.indexOf('@') : -1;
  for (; at !== -1 && parts.length < MOST_PIECES; at = text.indexOf('@', at + 1)) {
    const name = names.find((known) => text.startsWith(known, at + 1));
    if (!name) continue;
    addPlain(text.slice(done, at));
    parts.push(
      <Text key={parts.length} style={[styles.bold, { color: ink.accent }]}>
        @{name}
      </Text>,
    );
    done = at + 1 + name.length;
    at = done - 1;
  }
  addPlain(text.slice(done));
  return parts;
}

/** Marks every occurrence of the word. A single letter would mark too much, so it is ignored. */
function Highlighted({ text, word = '' }: { text: string; word?: string }): ReactNode {
  if (word.length < 2) return text;
  const parts: ReactNode[] = [];
  const lower = text.toLowerCase();
  const wanted = word.toLowerCase();
  // Some letters change their length with their case, which would shift the positions.
  const places = lower.length === text.length ? lower : text;
  let done = 0;
  for (let at = places.indexOf(wanted); at !== -1; at = places.indexOf(wanted, done)) {
    if (at > done) parts.push(text.slice(done, at));
    done = at + wanted.length;
    parts.push(
      <Text key={at} style={styles.found}>
        {text.slice(at, done)}
      </Text>,
    );
  }
  if (done < text.length) parts.push(text.slice(done));
  return parts;
}

const styles = StyleSheet.create({
  small: { maxWidth: MAX_TEXT_WIDTH, fontFamily: fonts.bodyMedium, fontSize: fs(11) },
  // Native text can't hide a part of itself, and browsers may override a transparent colour.
  room: Platform.OS === 'web' ? ({ visibility: 'hidden' } as TextStyle) : { color: 'transparent' },
  bold: { fontFamily: fonts.bodyBold },
  italic: { fontStyle: 'italic' },
  struck: { textDecorationLine: 'line-through' },
  under: { textDecorationLine: 'underline' },
  struckUnder: { textDecorationLine: 'underline line-through' },
  link: { textDecorationLine: 'underline' },
  quote: { fontStyle: 'italic' },
  upright: { fontStyle: 'normal' },
  code: { fontFamily: 'monospace' },
  found: { backgroundColor: colors.gold, color: '#221812' },
});
