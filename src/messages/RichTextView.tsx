import { Fragment, memo, type ReactNode } from 'react';
import { Platform, type StyleProp, StyleSheet, Text, type TextStyle } from 'react-native';
import { Run, Words } from '@/foundation/ui/kit';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { splitLinks } from '@/messaging/linkPreview';
import { type Ink, inkOf } from './ink';
import { openLink } from './openLink';
import { type FormatSegment, parseFormat } from './richText';

/** Beyond this a text is drawn as it was typed: its many small pieces would hold up the whole list. */
const LONGEST_FORMATTED = 20_000;

/** The same holds for a short text of very many pieces. */
const MOST_PIECES = 600;

/** Longer lines are hard to read on a wide window. */
export const WIDEST = fs(560);

/** Matches any text that may contain a format, list, quote, mention or link. Other texts skip the parser. */
const MAY_HAVE_PIECES = /[*_~`>@]|^- |^\d{1,3}\. |:\/\/|www\./im;

const HAS_LINES = /^(?:[*-] |\d{1,3}\. |> )/m;

interface RichTextProps {
  text: string;
  style?: StyleProp<TextStyle>;
  /** Whether it stands on the user's own bubble. */
  mine?: boolean;
  /** Names that count as mentions after an "@". */
  mentionNames?: readonly string[];
  /** The word that is searched for in the chat. */
  highlight?: string;
  /** A link takes long presses from what lies under it. */
  onLongPress?: () => void;
  /** Stands unseen behind the text, to keep room for something beside its last words. */
  room?: string;
}

interface Pen extends Pick<RichTextProps, 'highlight' | 'onLongPress'> {
  ink: Ink;
  names: readonly string[];
}

/** Draws a text with its formatting, lists, quotes, links, mentions and found words. */
export const RichText = memo(function RichText(props: RichTextProps) {
  const { text, style, mine = false, mentionNames, room, highlight, onLongPress } = props;
  // Most texts are words and nothing else.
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
  // The outer run is small, so that the room takes no full line where it does not fit on the last one. It has no line
  // height: Android would squeeze a line that holds two of them into the smaller one.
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

/** So that a longer name wins over a shorter one that begins it. Every bubble of a chat has the same list. */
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

/** A plain text with every occurrence of the word marked; one letter would mark too much. */
export function Highlighted({ text, word = '' }: { text: string; word?: string }): ReactNode {
  if (word.length < 2) return text;
  const parts: ReactNode[] = [];
  const lower = text.toLowerCase();
  const wanted = word.toLowerCase();
  // Some letters change their length with their case; then the places would not fit.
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
  small: { maxWidth: WIDEST, fontFamily: fonts.bodyMedium, fontSize: fs(11) },
  // The phone can't hide a part of a text, and a browser may choose its own colours.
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
