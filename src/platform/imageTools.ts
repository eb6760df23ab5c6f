import { ImageManipulator, SaveFormat } from 'expo-image-manipulator';
import { files } from './files';
import { sizeInHead } from './pictureHead';
import { pictureSize } from './pictureSize';
import type { ImageTools } from './types';

export const imageTools: ImageTools = {
  async toJpeg(uri, { quality, turned, ...wanted }) {
    const work = ImageManipulator.manipulate(uri);
    // This image is already upright. Sizes reported by pickers and cameras can be missing or from before the rotation.
    const whole = await work.renderAsync();
    const { from, width, height } = pictureSize(whole.width, whole.height, wanted);
    const isWhole = width === whole.width && height === whole.height;
    if (!isWhole) {
      work.crop({ originX: from.x, originY: from.y, width: from.width, height: from.height }).resize({ width, height });
    }
    if (turned) work.rotate(90);
    const image = isWhole && !turned ? whole : await work.renderAsync();
    const saved = await image.saveAsync({ format: SaveFormat.JPEG, compress: quality });
    // Each of these holds all pixels of a photo, and garbage collection comes late.
    for (const held of new Set([work, whole, image])) held.release();
    return { uri: saved.uri, ...(turned ? { width: height, height: width } : { width, height }) };
  },

  async toSquareWebp(uri, side, quality) {
    const work = ImageManipulator.manipulate(uri);
    const whole = await work.renderAsync();
    const { from } = pictureSize(whole.width, whole.height, { square: true });
    work.crop({ originX: from.x, originY: from.y, width: from.width, height: from.height });
    const image = await work.resize({ width: side, height: side }).renderAsync();
    const saved = await image.saveAsync({ format: SaveFormat.WEBP, compress: quality });
    for (const held of [work, whole, image]) held.release();
    return saved.uri;
  },

  async sizeOf(uri) {
    if (!uri.startsWith('file:')) return null;
    return sizeInHead((offset, length) => files.readBytes(uri, offset, length)).catch(() => null);
  },
};
