/** What is drawn and written on a picture. Places and widths are fractions of the picture, so they hold at any size. */
import type { PicturePart } from '@/platform/types';

/** The same in every theme: they go out with the picture. */
export const PENS = ['#FFFFFF', '#221812', '#B2432A', '#E9B44C', '#1F4A3C', '#2F80ED'] as const;

export type Point = readonly [x: number, y: number];

export interface Stroke {
  color: string;
  /** Line width as a fraction of the picture's width. */
  width: number;
  points: readonly Point[];
}

export interface TextLabel {
  id: string;
  text: string;
  color: string;
  /** The middle of its first line. */
  x: number;
  y: number;
}

export interface Marks {
  strokes: readonly Stroke[];
  labels: readonly TextLabel[];
  /** In the order in which they were added. */
  history: readonly ('stroke' | 'label')[];
}

export const NO_MARKS: Marks = { strokes: [], labels: [], history: [] };
export const isMarked = ({ strokes, labels }: Marks) => strokes.length + labels.length > 0;

const PEN_WIDTH = 0.012;
const THINNEST = 2;
const SMALLEST_LETTERS = 14;

/** The least width is kept in the stroke: it must cover as much of the picture that goes out as of the one on the screen. */
export const penWidth = (boxWidth: number): number => Math.max(PEN_WIDTH, THINNEST / boxWidth);
export const letterSize = (boxWidth: number): number => Math.max(SMALLEST_LETTERS, 0.07 * boxWidth);
/** Line height as a multiple of the font size. */
export const LINE_HEIGHT = 1.25;
/** How far above its place a label begins, so that the place is the middle of the first line. */
export const RISE = 0.7;
/** Maximum width of a label as a fraction of the picture's width; longer texts wrap. */
export const LABEL_WIDTH = 0.8;
export const SHADOW = 4;

/** Keeps letters readable on any ground. */
export const shadowOf = (color: string): string =>
  color === PENS[0] || color === PENS[3] ? 'rgba(0,0,0,0.6)' : 'rgba(255,255,255,0.6)';

const placed = (at: Point, width: number, height: number) =>
  `${(at[0] * width).toFixed(1)} ${(at[1] * height).toFixed(1)}`;

/** The path of a stroke in a box of this size. A single touch is a line to itself, which round ends make a dot. */
export function pathOf(points: readonly Point[], width: number, height: number): string {
  const [first, ...others] = points;
  if (!first) return '';
  const line = others.length ? others : [first];
  return `M${placed(first, width, height)}${line.map((point) => `L${placed(point, width, height)}`).join('')}`;
}

export const withStroke = (marks: Marks, stroke: Stroke): Marks => ({
  ...marks,
  strokes: [...marks.strokes, stroke],
  history: [...marks.history, 'stroke'],
});

export const withLabel = (marks: Marks, label: TextLabel): Marks => ({
  ...marks,
  labels: [...marks.labels, label],
  history: [...marks.history, 'label'],
});

export const withMovedLabel = (marks: Marks, id: string, [x, y]: Point): Marks => ({
  ...marks,
  labels: marks.labels.map((label) => (label.id === id ? { ...label, x, y } : label)),
});

export function withoutLast({ strokes, labels, history }: Marks): Marks {
  const last = history.at(-1);
  return {
    strokes: last === 'stroke' ? strokes.slice(0, -1) : strokes,
    labels: last === 'label' ? labels.slice(0, -1) : labels,
    history: history.slice(0, -1),
  };
}

function moved(marks: Marks, move: (point: Point) => Point, widen: number): Marks {
  return {
    ...marks,
    strokes: marks.strokes.map(({ points, width, ...stroke }) => ({
      ...stroke,
      // What was painted over stays covered although the same picture is now shown larger.
      width: width * widen,
      points: points.map(move),
    })),
    labels: marks.labels.map((label) => {
      const [x, y] = move([label.x, label.y]);
      return { ...label, x, y };
    }),
  };
}

/** The same marks on the part of the picture that was cut out. */
export const afterCrop = (marks: Marks, part: PicturePart): Marks =>
  moved(marks, ([x, y]) => [(x - part.x) / part.width, (y - part.y) / part.height], 1 / part.width);

/** The same marks after a quarter turn clockwise of a picture that was so large. */
export const afterTurn = (marks: Marks, { width, height }: { width: number; height: number }): Marks =>
  moved(marks, ([x, y]) => [1 - y, x], width / height);
