/** The browser's own doing of the module's work on videos. */
import type { VideoTask } from './convertVideo';
import type { LongWork, Operations } from './operations';
import { VIDEO_LOOKS } from './videoLooks';
import type { VideoAnswer } from './videoWorker';

/** A worker for each video: it can be ended in the midst of its work, and gives all its memory back. */
function inWorker(task: VideoTask, { signal, onProgress }: LongWork): Promise<string> {
  return new Promise((resolve, reject) => {
    signal?.throwIfAborted();
    const worker = new Worker(new URL('./videoWorker', window.location.href));
    const end = () => {
      worker.terminate();
      signal?.removeEventListener('abort', abort);
    };
    const fail = (error: unknown) => {
      end();
      reject(error);
    };
    const abort = () => fail(signal!.reason);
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

let last: Promise<unknown> = Promise.resolve();

/** One at a time: each takes all that the device has. */
function inTurn(task: VideoTask, work: LongWork = {}): Promise<string> {
  const start = () => inWorker(task, work);
  const done = last.then(start, start);
  last = done;
  // Whoever gives up does not wait for the others.
  const { signal } = work;
  const ended = new Promise<never>((_, reject) => signal?.addEventListener('abort', () => reject(signal.reason)));
  return Promise.race([done, ended]);
}

const lookOf = (quality: number) => VIDEO_LOOKS[quality] ?? VIDEO_LOOKS[1]!;

const operations: Pick<Operations, 'compressVideo' | 'trimVideo'> = {
  compressVideo: (source, destination, _width, _height, quality, work) =>
    inTurn({ source, destination, look: lookOf(quality) }, work),
  trimVideo: (source, destination, _width, _height, quality, startMs, endMs, work) =>
    inTurn({ source, destination, look: lookOf(quality), trim: { start: startMs / 1000, end: endMs / 1000 } }, work),
};

/** Older browsers have no codecs for scripts: there these count as missing. */
export const videoWork: Partial<typeof operations> =
  typeof Worker !== 'undefined' && 'VideoEncoder' in globalThis ? operations : {};
