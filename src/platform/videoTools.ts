import { getThumbnailAsync } from 'expo-video-thumbnails';
import { files } from './files';
import { imageTools } from './imageTools';
import { FRAME } from './pictureSize';
import type { VideoTools } from './types';

export const videoTools: VideoTools = {
  async frame(uri, atMs = FRAME.atMs) {
    const { uri: full, width, height } = await getThumbnailAsync(uri, { time: atMs, quality: 0.9 });
    const small = await imageTools.toJpeg(full, FRAME);
    await files.remove(full);
    return { uri: small.uri, width, height };
  },
};
