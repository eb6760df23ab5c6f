import { convertVideo, type VideoTask } from './convertVideo';

/** A number reports the progress. */
export type VideoAnswer = number | { error?: string };

const answer = (message: VideoAnswer) => postMessage(message);

addEventListener('message', ({ data }: MessageEvent<VideoTask>) => {
  convertVideo(data, answer).then(
    () => answer({}),
    (error) => answer({ error: String(error) }),
  );
});
