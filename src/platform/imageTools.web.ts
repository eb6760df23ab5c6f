import { readable } from './browserFiles';
import { drawJpeg } from './browserPictures';
import type { ImageTools } from './types';

export const imageTools: ImageTools = {
  async toJpeg(uri, options) {
    const blob = await readable(uri);
    if (!blob) throw new Error('There is no such file');
    const image = await createImageBitmap(blob);
    try {
      return await drawJpeg(image, image, options);
    } finally {
      image.close();
    }
  },
};
