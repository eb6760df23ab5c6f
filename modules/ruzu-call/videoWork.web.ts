/** The browser's implementation of the video operations. */
import type { VideoTask } from './convertVideo';
import type { LongWork, Operations } from './operations';
import { lookOf } from './videoLooks';
import { inTurn, whyEnded } from './videoTurns';
import type { VideoAnswer } from './videoWorker';

/** Each video gets its own worker, which can be terminated at any time and then frees all its memory. */
function inWorker(task: VideoTask, { signal, onProgress }: LongWork): Promise<string> {
  return new Promise((resolve, reject) => {
    const worker = new Worker(new URL('./videoWorker', window.location.href));
    const end = () => {
      worker.terminate();
      signal?.removeEventListener('abort', abort);
    };
    const fail = (error: unknown) => {
      end();
      reject(error);
    };
    const abort = () => fail(whyEnded(signal!));
    signal?.addEventListener('abort', abort);
    worker.onerror = () => fail(new Error('The script for videos did not run'));
    worker.onmessage = ({ data }: MessageEvent<VideoAnswer>) => {
      if (typeof data === 'number') return onProgress?.(data);
      if (data.error) return fail(new Error(data.error));
      end();
      resolve(task.destination);
    };
    worker.postMessage(task);
  });
}

const convert = (task: VideoTask, work: LongWork = {}) => inTurn(() => inWorker(task, work), work.signal);

const operations: Pick<Operations, 'compressVideo' | 'trimVideo'> = {
  compressVideo: (source, destination, _width, _height, quality, work) =>
    convert({ source, destination, look: lookOf(quality) }, work),
  trimVideo: (source, destination, _width, _height, quality, startMs, endMs, work) =>
    convert({ source, destination, look: lookOf(quality), trim: { start: startMs / 1000, end: endMs / 1000 } }, work),
};

/** Older browsers offer no codecs to scripts, so these operations are missing there. */
export const videoWork: Partial<typeof operations> =
  typeof Worker !== 'undefined' && 'VideoEncoder' in globalThis ? operations : {};
