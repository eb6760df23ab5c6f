import { ImageManipulator, SaveFormat } from 'expo-image-manipulator';
import { pictureSize } from './pictureSize';
import type { ImageTools } from './types';

export const imageTools: ImageTools = {
  async toJpeg(uri, { quality, ...wanted }) {
    const work = ImageManipulator.manipulate(uri);
    // Turned upright by now. What pickers and cameras tell of the size can be missing or of the picture lying down.
    const whole = await work.renderAsync();
    const { from, width, height } = pictureSize(whole.width, whole.height, wanted);
    const isWhole = width === whole.width && height === whole.height;
    const image = isWhole
      ? whole
      : await work
          .crop({ originX: from.x, originY: from.y, width: from.width, height: from.height })
          .resize({ width, height })
          .renderAsync();
    const saved = await image.saveAsync({ format: SaveFormat.JPEG, compress: quality });
    // Each holds all pixels of a photo, and the script's own clearing up comes late.
    for (const held of new Set([work, whole, image])) held.release();
    return { uri: saved.uri, width, height };
  },
};
