import { drawJpeg, heard, withVideo } from './browserPictures';
import { files } from './files';
import { FRAME } from './pictureSize';
import type { VideoTools } from './types';

export const videoTools: VideoTools = {
  frame: async (uri, atMs) =>
    withVideo(await files.showable(uri), async (video) => {
      // A very short film has its first still in the middle.
      video.currentTime = atMs === undefined ? Math.min(FRAME.atMs / 1000, video.duration / 2) : atMs / 1000;
      await heard(video, 'seeked');
      const size = { width: video.videoWidth, height: video.videoHeight };
      const { uri: still } = await drawJpeg(video, size, FRAME);
      return { uri: still, ...size };
    }),
};
