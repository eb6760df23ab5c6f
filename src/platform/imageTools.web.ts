import { readBlob } from './browserFiles';
import { drawJpeg } from './browserPictures';
import { pictureSize } from './pictureSize';
import type { ImageTools } from './types';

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
};
