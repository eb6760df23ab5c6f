/** Strokes and text labels on a picture. Positions and widths are fractions of the picture, so they fit any size. */
import type { PicturePart } from '@/platform/types';

/** The colours are the same in every theme, because they become part of the picture. */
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
  /** The centre of the label's first line. */
  x: number;
  y: number;
}

export interface Marks {
  strokes: readonly Stroke[];
  labels: readonly TextLabel[];
  /** The types of the marks in the order in which they were added, for undo. */
  history: readonly ('stroke' | 'label')[];
}

export const NO_MARKS: Marks = { strokes: [], labels: [], history: [] };
export const isMarked = ({ strokes, labels }: Marks) => strokes.length + labels.length > 0;

const PEN_WIDTH = 0.012;
const THINNEST = 2;
const SMALLEST_LETTERS = 14;

/** The minimum width is part of the stroke, so that it covers as much of the sent picture as of the displayed one. */
export const penWidth = (boxWidth: number): number => Math.max(PEN_WIDTH, THINNEST / boxWidth);
export const letterSize = (boxWidth: number): number => Math.max(SMALLEST_LETTERS, 0.07 * boxWidth);
/** Line height as a multiple of the font size. */
export const LINE_HEIGHT = 1.25;
/** How far above its position a label starts, as a multiple of the font size. This centres the first line on the position. */
export const RISE = 0.7;
/** Maximum width of a label as a fraction of the picture's width; longer texts wrap. */
export const LABEL_WIDTH = 0.8;
export const SHADOW = 4;

/** Keeps text readable on any picture. */
export const shadowOf = (color: string): string =>
  color === PENS[0] || color === PENS[3] ? 'rgba(0,0,0,0.6)' : 'rgba(255,255,255,0.6)';

const placed = (at: Point, width: number, height: number) =>
  `${(at[0] * width).toFixed(1)} ${(at[1] * height).toFixed(1)}`;

/**
 * The SVG path of a stroke in a box of this size. A single touch is a line of no length, which round line caps turn into a
 * dot.
 */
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
      // Cropping enlarges the picture, and strokes must still cover the same part of it.
      width: width * widen,
      points: points.map(move),
    })),
    labels: marks.labels.map((label) => {
      const [x, y] = move([label.x, label.y]);
      return { ...label, x, y };
    }),
  };
}

/** Moves the marks to their places on the cropped picture. */
export const afterCrop = (marks: Marks, part: PicturePart): Marks =>
  moved(marks, ([x, y]) => [(x - part.x) / part.width, (y - part.y) / part.height], 1 / part.width);

/** Moves the marks to their places after a clockwise quarter turn. The size is that of the picture before the turn. */
export const afterTurn = (marks: Marks, { width, height }: { width: number; height: number }): Marks =>
  moved(marks, ([x, y]) => [1 - y, x], width / height);
