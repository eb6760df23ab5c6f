/** Compresses a video, or cuts a part out of it, with the browser's own codecs. */
import {
  ALL_FORMATS,
  BlobSource,
  BufferTarget,
  Conversion,
  type ConversionVideoOptions,
  Input,
  type InputVideoTrack,
  Mp4OutputFormat,
  Output,
  Quality,
} from 'mediabunny';
import { fileStore, pathOf, readBlob } from '@/platform/browserFiles';
import { framesFor, isLight, sizeFor, type VideoLook } from './videoLooks';

export interface VideoTask {
  source: string;
  destination: string;
  look: VideoLook;
  /** In seconds. */
  trim?: { start: number; end: number };
}

async function videoOptions(track: InputVideoTrack, { look, trim }: VideoTask): Promise<ConversionVideoOptions> {
  const [width, height, { averagePacketRate, averageBitrate }] = await Promise.all([
    track.getDisplayWidth(),
    track.getDisplayHeight(),
    track.computePacketStats(200),
  ]);
  const size = sizeFor(look, width, height);
  // A video that is small enough is copied without encoding. A cut video is always encoded: a copy would start at the
  // keyframe before the cut, and contain what was cut away.
  if (!trim && !size && isLight(look, averageBitrate)) return {};
  return {
    ...size,
    codec: 'avc',
    quality: new Quality({ bitrate: Math.round(Math.min(look.bitrate, averageBitrate)) }),
    frameRate: framesFor(averagePacketRate),
    forceTranscode: true,
  };
}

export async function convertVideo(task: VideoTask, onProgress: (done: number) => void): Promise<void> {
  const blob = await readBlob(task.source);
  if (!blob) throw new Error('There is no such file');
  const target = new BufferTarget();
  const conversion = await Conversion.init({
    input: new Input({ formats: ALL_FORMATS, source: new BlobSource(blob) }),
    output: new Output({ format: new Mp4OutputFormat(), target }),
    tracks: 'primary',
    trim: task.trim,
    // Removes the metadata, because phones store the location there.
    tags: {},
    showWarnings: false,
    video: (track) => videoOptions(track, task),
  });
  // Audio that the browser can neither copy nor encode would be left out without an error.
  const lost = conversion.discardedTracks.filter(({ track }) => track.isVideoTrack() || track.isAudioTrack());
  if (!conversion.isValid || lost.length) throw new Error(`The browser cannot convert this: ${lost[0]?.reason}`);
  conversion.onProgress = onProgress;
  await conversion.execute();
  await (await fileStore()).write(pathOf(task.destination), (put) => put(new Uint8Array(target.buffer!)));
}
