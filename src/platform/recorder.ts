import { AudioModule, type RecordingOptions, RecordingPresets } from 'expo-audio';
import { appState } from './appState';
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
    let isPaused = false;
    // The library resumes every paused recording when the app returns to the foreground, so this pauses it again.
    const stopWatching = appState.onAppPhase((phase) => {
      if (phase === 'active' && isPaused) tape.pause();
    });
    /** Gives the address of the recorded file, complete or not. */
    const close = async () => {
      stopWatching();
      const { uri } = tape;
      // Fails if nothing was recorded.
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
      record() {
        isPaused = false;
        // The library throws on a second start.
        if (!tape.isRecording) tape.record();
      },
      pause() {
        tape.pause();
        isPaused = true;
      },
      isRecording: () => !isPaused && tape.getStatus().isRecording,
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
