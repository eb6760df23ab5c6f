import { readBlob } from './browserFiles';
import { drawJpeg } from './browserPictures';
import { pictureSize } from './pictureSize';
import type { ImageTools } from './types';

/** A browser tells the size as soon as the head has arrived, but has no event for that. */
const LOOK_MS = 30;

export const imageTools: ImageTools = {
  async toJpeg(uri, options) {
    const blob = await readBlob(uri);
    if (!blob) throw new Error('There is no such file');
    const image = await createImageBitmap(blob);
    try {
      return await drawJpeg(image, image, options);
    } finally {
      image.close();
    }
  },

  async toSquareWebp(uri, side, quality) {
    const blob = await readBlob(uri);
    if (!blob) throw new Error('There is no such file');
    const image = await createImageBitmap(blob);
    const { from } = pictureSize(image.width, image.height, { square: true });
    const canvas = new OffscreenCanvas(side, side);
    const context = canvas.getContext('2d')!;
    context.imageSmoothingQuality = 'high';
    context.drawImage(image, from.x, from.y, from.width, from.height, 0, 0, side, side);
    image.close();
    const made = await canvas.convertToBlob({ type: 'image/webp', quality });
    // Some browsers can't encode WebP and return a PNG, which is far too large. Viewers detect the format themselves.
    const isWebp = made.type === 'image/webp';
    return URL.createObjectURL(isWebp ? made : await canvas.convertToBlob({ type: 'image/jpeg', quality }));
  },

  // The browser decodes a picture only when it draws it, and loads it just once for this and for the page.
  sizeOf: (uri) =>
    new Promise((resolve) => {
      if (typeof indexedDB === 'undefined') return resolve(null);
      const image = new Image();
      const end = () => {
        clearInterval(timer);
        const { naturalWidth: width, naturalHeight: height } = image;
        resolve(width ? { width, height } : null);
      };
      const timer = setInterval(() => image.naturalWidth && end(), LOOK_MS);
      image.onload = image.onerror = end;
      image.src = uri;
    }),
};
