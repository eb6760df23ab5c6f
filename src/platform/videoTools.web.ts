import { drawJpeg, heard, withVideo } from './browserPictures';
import { files } from './files';
import { FRAME } from './pictureSize';
import type { VideoTools } from './types';

/** Where a film has no picture yet, nothing would be drawn. */
function isDrawable(video: HTMLVideoElement): boolean {
  const pixel = new OffscreenCanvas(1, 1).getContext('2d')!;
  pixel.drawImage(video, 0, 0, 1, 1);
  return pixel.getImageData(0, 0, 1, 1).data[3]! > 0;
}

export const videoTools: VideoTools = {
  frame: async (uri, atMs) =>
    withVideo(await files.showable(uri), async (video) => {
      const { duration } = video;
      // A very short film has its first still in the middle.
      const wanted = atMs === undefined ? Math.min(FRAME.atMs / 1000, duration / 2) : atMs / 1000;
      // On a busy computer the sound of a recording may begin well before its pictures.
      for (const at of [wanted, (wanted + duration) / 2, duration]) {
        video.currentTime = at;
        await heard(video, 'seeked');
        if (isDrawable(video)) break;
      }
      const size = { width: video.videoWidth, height: video.videoHeight };
      const { uri: still } = await drawJpeg(video, size, FRAME);
      return { uri: still, ...size };
    }),
};
