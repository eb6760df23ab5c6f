import type { Recorder } from './types';

/** Like the phone's library, this mock resumes every paused recording when the app returns to the foreground. */
class MockTape {
  uri = '';
  isRecording = false;
  started = false;
  async prepareToRecordAsync() {}
  record() {
    if (this.isRecording) throw new Error('It runs already');
    this.isRecording = this.started = true;
  }
  pause() {
    this.isRecording = false;
  }
  getStatus() {
    return { isRecording: this.isRecording, durationMillis: 0 };
  }
  async stop() {
    this.pause();
  }
  release() {}
}
const mockTapes: MockTape[] = [];
jest.mock('expo-audio', () => ({
  RecordingPresets: {},
  AudioModule: {
    AudioRecorder: class extends MockTape {
      constructor() {
        super();
        mockTapes.push(this);
      }
    },
  },
}));
const { recorder } = jest.requireActual<{ recorder: Recorder }>('./recorder.ts');

function leaveAndComeBack() {
  window.dispatchEvent(new Event('pagehide'));
  for (const tape of mockTapes) if (tape.started && !tape.isRecording) tape.record();
  window.dispatchEvent(new Event('pageshow'));
}

test('a paused recording stays paused while the user leaves the app and returns, and resumes on request', async () => {
  const recording = await recorder.open(32_000);
  recording.record();
  leaveAndComeBack();
  expect(recording.isRecording()).toBe(true);

  recording.pause();
  leaveAndComeBack();
  expect([recording.isRecording(), mockTapes[0]!.isRecording]).toEqual([false, false]);

  recording.record();
  expect([recording.isRecording(), mockTapes[0]!.isRecording]).toEqual([true, true]);
  await recording.drop();
});
