import { fonts } from '@/foundation/ui/theme';
import { readBlob } from '@/platform/browserFiles';
import { drawJpeg } from '@/platform/browserPictures';
import type { BakeJob, Baker } from './bakeJob';
import { LABEL_WIDTH, LINE_HEIGHT, letterSize, pathOf, RISE, SHADOW, shadowOf } from './marks';

type Context = OffscreenCanvasRenderingContext2D;

/** Draws the marks on a canvas, so no element is needed. */
const baker: Baker = {
  async bake(job) {
    const blob = await readBlob(job.uri);
    if (!blob) throw new Error('There is no such file');
    const image = await createImageBitmap(blob);
    try {
      const side = Math.max(job.width, job.height);
      return await drawJpeg(image, image, { side, quality: 0.92 }, (context, width, height) =>
        paint(context, width, height, job),
      );
    } finally {
      image.close();
    }
  },
  stage: null,
};
export const useBaker = (): Baker => baker;

function paint(context: Context, width: number, height: number, { marks, shownWidth }: BakeJob): void {
  context.lineCap = context.lineJoin = 'round';
  for (const stroke of marks.strokes) {
    context.strokeStyle = stroke.color;
    context.lineWidth = stroke.width * width;
    context.stroke(new Path2D(pathOf(stroke.points, width, height)));
  }

  const scale = width / shownWidth;
  const shown = letterSize(shownWidth);
  const size = shown * scale;
  context.font = `bold ${size}px ${fonts.display}`;
  context.textAlign = 'center';
  context.shadowBlur = SHADOW * scale;
  // Centres the text vertically in its line, as on the screen.
  const { fontBoundingBoxAscent: up, fontBoundingBoxDescent: down } = context.measureText('x');
  const firstLine = (size * LINE_HEIGHT - up - down) / 2 + up - RISE * size;
  for (const label of marks.labels) {
    context.fillStyle = label.color;
    context.shadowColor = shadowOf(label.color);
    const { lines, direction } = laidOut(label.text, shown, LABEL_WIDTH * shownWidth);
    context.direction = direction;
    lines.forEach((line, place) => {
      context.fillText(line, label.x * width, label.y * height + firstLine + place * size * LINE_HEIGHT);
    });
  }
}

/**
 * The lines and the direction of a text. A hidden element finds them, because only the browser knows the rules of every
 * script.
 */
function laidOut(text: string, size: number, width: number) {
  const line = document.createElement('div');
  line.dir = 'auto';
  Object.assign(line.style, {
    position: 'fixed',
    visibility: 'hidden',
    width: `${width}px`,
    font: `${size}px/${LINE_HEIGHT} ${fonts.display}`,
    whiteSpace: 'pre-wrap',
    overflowWrap: 'break-word',
    textAlign: 'center',
  });
  line.textContent = text;
  document.body.append(line);
  const range = document.createRange();
  const lines: string[] = [];
  let top = Number.NEGATIVE_INFINITY;
  let at = 0;
  for (const sign of text) {
    range.setStart(line.firstChild!, at);
    at += sign.length;
    range.setEnd(line.firstChild!, at);
    const box = range.getBoundingClientRect();
    if (box.top > top + size / 2) {
      top = box.top;
      lines.push('');
    }
    lines[lines.length - 1] += sign;
  }
  const direction = getComputedStyle(line).direction as CanvasDirection;
  line.remove();
  return { lines: lines.map((one) => one.trim()), direction };
}
