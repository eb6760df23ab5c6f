import { createVideoPlayer } from 'expo-video';
import { getThumbnailAsync } from 'expo-video-thumbnails';
import { files } from './files';
import { imageTools } from './imageTools';
import { VIDEO_STILL } from './pictureSize';
import type { VideoTools } from './types';

const LOAD_TIMEOUT_MS = 5000;

export const videoTools: VideoTools = {
  async frame(uri, atMs = VIDEO_STILL.atMs) {
    const { uri: full, width, height } = await getThumbnailAsync(uri, { time: atMs, quality: 0.9 });
    const small = await imageTools.toJpeg(full, VIDEO_STILL);
    await files.remove(full);
    return { uri: small.uri, width, height };
  },
  async durationMs(uri) {
    const player = createVideoPlayer(uri);
    try {
      return await new Promise<number>((resolve, reject) => {
        player.addListener('sourceLoad', ({ duration }) => resolve(Math.round(1000 * duration)));
        player.addListener('statusChange', ({ error }) => error && reject(new Error(error.message)));
        setTimeout(() => reject(new Error('The video does not load')), LOAD_TIMEOUT_MS);
      });
    } finally {
      player.release();
    }
  },
};
