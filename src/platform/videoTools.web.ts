import { drawJpeg, heard, withVideo } from './browserPictures';
import { files } from './files';
import { FRAME } from './pictureSize';
import type { VideoTools } from './types';

export const videoTools: VideoTools = {
  frame: async (uri, atMs = FRAME.atMs) =>
    withVideo(await files.showable(uri), async (video) => {
      video.currentTime = Math.min(atMs / 1000, video.duration / 2);
      await heard(video, 'seeked');
      const size = { width: video.videoWidth, height: video.videoHeight };
      const { uri: still } = await drawJpeg(video, size, FRAME);
      return { uri: still, ...size };
    }),
};
