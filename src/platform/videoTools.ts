import { getThumbnailAsync } from 'expo-video-thumbnails';
import { files } from './files';
import { imageTools } from './imageTools';
import { VIDEO_STILL } from './pictureSize';
import type { VideoTools } from './types';

export const videoTools: VideoTools = {
  async frame(uri, atMs = VIDEO_STILL.atMs) {
    const { uri: full, width, height } = await getThumbnailAsync(uri, { time: atMs, quality: 0.9 });
    const small = await imageTools.toJpeg(full, VIDEO_STILL);
    await files.remove(full);
    return { uri: small.uri, width, height };
  },
};
