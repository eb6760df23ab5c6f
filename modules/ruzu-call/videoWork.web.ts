/** The browser's own doing of the module's work on videos. */
import type { VideoTask } from './convertVideo';
import type { LongWork, Operations } from './operations';
import { lookOf } from './videoLooks';
import { inTurn, whyEnded } from './videoTurns';
import type { VideoAnswer } from './videoWorker';

/** A worker for each video: it can be ended in the midst of its work, and gives all its memory back. */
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

/** Older browsers have no codecs for scripts: there these count as missing. */
export const videoWork: Partial<typeof operations> =
  typeof Worker !== 'undefined' && 'VideoEncoder' in globalThis ? operations : {};
