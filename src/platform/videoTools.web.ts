import { drawJpeg, waitForEvent, withVideo } from './browserPictures';
import { files } from './files';
import { VIDEO_STILL } from './pictureSize';
import type { VideoTools } from './types';

/** Where a video has no frame yet, the drawn picture stays empty. */
function isDrawable(video: HTMLVideoElement): boolean {
  const pixel = new OffscreenCanvas(1, 1).getContext('2d')!;
  pixel.drawImage(video, 0, 0, 1, 1);
  return pixel.getImageData(0, 0, 1, 1).data[3]! > 0;
}

export const videoTools: VideoTools = {
  frame: async (uri, atMs) =>
    withVideo(await files.showable(uri), async (video) => {
      const { duration } = video;
      // The still of a very short video comes from its middle.
      const wanted = atMs === undefined ? Math.min(VIDEO_STILL.atMs / 1000, duration / 2) : atMs / 1000;
      // On a busy computer, the sound of a recording may start well before its first frame.
      for (const at of [wanted, (wanted + duration) / 2, duration]) {
        video.currentTime = at;
        await waitForEvent(video, 'seeked');
        if (isDrawable(video)) break;
      }
      const size = { width: video.videoWidth, height: video.videoHeight };
      const { uri: still } = await drawJpeg(video, size, VIDEO_STILL);
      return { uri: still, ...size };
    }),
  durationMs: async (uri) => withVideo(await files.showable(uri), async ({ duration }) => Math.round(1000 * duration)),
};
