/** Browser only: decodes pictures and videos without showing them. */
import { pictureSize } from './pictureSize';
import type { JpegOptions, Picture } from './types';

const LOAD_TIMEOUT_MS = 15_000;

/** Resolves on `event`. The timeout covers files that the browser can't show and for which it fires no error either. */
export function waitForEvent(from: HTMLElement, event: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const fail = () => reject(new Error('The browser cannot show this file'));
    const timer = setTimeout(fail, LOAD_TIMEOUT_MS);
    const done = (how: () => void) => () => {
      clearTimeout(timer);
      how();
    };
    from.addEventListener(event, done(resolve), { once: true });
    from.addEventListener('error', done(fail), { once: true });
  });
}

export async function withVideo<T>(url: string, use: (video: HTMLVideoElement) => Promise<T>): Promise<T> {
  const video = document.createElement('video');
  video.muted = true;
  video.preload = 'auto';
  video.src = url;
  try {
    await waitForEvent(video, 'loadedmetadata');
    if (video.duration === Number.POSITIVE_INFINITY) {
      // Browsers record videos without a duration and only find it by seeking to the end.
      video.currentTime = Number.MAX_SAFE_INTEGER;
      await waitForEvent(video, 'seeked');
    }
    return await use(video);
  } finally {
    // Browsers limit how many videos a page may hold open.
    video.removeAttribute('src');
    video.load();
  }
}

type Paint = (context: OffscreenCanvasRenderingContext2D, width: number, height: number) => void;

/** `paint` draws over the picture before it is encoded. */
export async function drawJpeg(
  source: CanvasImageSource,
  size: { width: number; height: number },
  { quality, turned, ...wanted }: JpegOptions,
  paint?: Paint,
): Promise<Picture> {
  const { from, width, height } = pictureSize(size.width, size.height, wanted);
  const canvas = turned ? new OffscreenCanvas(height, width) : new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d')!;
  // JPEG has no transparency: transparent areas would turn black.
  context.fillStyle = 'white';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.imageSmoothingQuality = 'high';
  if (turned) {
    context.translate(height, 0);
    context.rotate(Math.PI / 2);
  }
  context.drawImage(source, from.x, from.y, from.width, from.height, 0, 0, width, height);
  paint?.(context, width, height);
  const blob = await canvas.convertToBlob({ type: 'image/jpeg', quality });
  return { uri: URL.createObjectURL(blob), width: canvas.width, height: canvas.height };
}
