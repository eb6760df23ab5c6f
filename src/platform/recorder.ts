import { AudioModule, type RecordingOptions, RecordingPresets } from 'expo-audio';
import { files } from './files';
import type { Recorder } from './types';

const SILENCE = -160;

export const recorder: Recorder = {
  async open(bitRate) {
    const options: RecordingOptions = {
      ...RecordingPresets.HIGH_QUALITY!,
      numberOfChannels: 1,
      bitRate,
      isMeteringEnabled: true,
    };
    const tape = new AudioModule.AudioRecorder(options);
    /** Gives the address of what there is, complete or not. */
    const close = async () => {
      const { uri } = tape;
      // Fails when nothing was recorded.
      await tape.stop().catch(() => {});
      tape.release();
      return uri;
    };
    try {
      await tape.prepareToRecordAsync(options);
    } catch (error) {
      await close();
      throw error;
    }
    return {
      record: () => tape.record(),
      pause: () => tape.pause(),
      isRecording: () => tape.getStatus().isRecording,
      duration: () => tape.getStatus().durationMillis,
      level: () => tape.getStatus().metering ?? SILENCE,
      async finish() {
        const uri = await close();
        return uri && (await files.info(uri))?.size ? uri : null;
      },
      async drop() {
        const uri = await close();
        if (uri) await files.remove(uri);
      },
    };
  },
};
