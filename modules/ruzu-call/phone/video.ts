/** The module's video operations, with the phone's own encoder. */
import type { LongWork, Operations } from '../operations';
import { lookOf } from '../videoLooks';
import { inTurn } from '../videoTurns';
import type { VideoTask } from './convertVideo';

const convert = (task: VideoTask, work: LongWork = {}) =>
  inTurn(async () => (await import('./convertVideo')).convertVideo(task, work), work.signal);

export const videoWork: Pick<Operations, 'compressVideo' | 'trimVideo'> = {
  compressVideo: (source, destination, _width, _height, quality, work) =>
    convert({ source, destination, look: lookOf(quality) }, work),
  trimVideo: (source, destination, _width, _height, quality, startMs, endMs, work) =>
    convert({ source, destination, look: lookOf(quality), part: { startTime: startMs, endTime: endMs } }, work),
};
