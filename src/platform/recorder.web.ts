import type { Recorder } from './types';

const SILENCE = -160;
/** In order of preference. Phones record in the first format too. */
const FORMATS = ['audio/mp4;codecs=mp4a.40.2', 'audio/mp4;codecs=opus', 'audio/webm;codecs=opus'];

/** Measures the current loudness: the highest peak of the last samples in dB, on the scale that phones use. */
function createMeter(stream: MediaStream) {
  const context = new AudioContext();
  const analyser = context.createAnalyser();
  const samples = new Float32Array(analyser.fftSize);
  context.createMediaStreamSource(stream).connect(analyser);
  return {
    level() {
      analyser.getFloatTimeDomainData(samples);
      const peak = samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
      return peak ? Math.max(SILENCE, 20 * Math.log10(peak)) : SILENCE;
    },
    close: () => void context.close(),
  };
}

export const recorder: Recorder = {
  async open(bitRate) {
    const stream = await navigator.mediaDevices.getUserMedia({ audio: { channelCount: 1 } });
    const mimeType = FORMATS.find((format) => MediaRecorder.isTypeSupported(format));
    const tape = new MediaRecorder(stream, { mimeType, audioBitsPerSecond: bitRate });
    const meter = createMeter(stream);
    const pieces: Blob[] = [];
    tape.ondataavailable = ({ data }) => pieces.push(data);
    let recorded = 0;
    let since = 0;
    let isRunning = false;
    const duration = () => recorded + (isRunning ? performance.now() - since : 0);
    const halt = () => {
      recorded = duration();
      isRunning = false;
    };
    // The recording ends when the microphone is unplugged. The user can still send what was recorded until then.
    tape.addEventListener('stop', halt);

    const close = async () => {
      if (tape.state !== 'inactive') {
        await new Promise((ended) => {
          tape.onstop = ended;
          tape.stop();
        });
      }
      // Turns off the browser's microphone indicator.
      for (const track of stream.getTracks()) track.stop();
      meter.close();
    };
    return {
      record() {
        if (tape.state === 'paused') tape.resume();
        else if (!since) tape.start();
        else return;
        since = performance.now();
        isRunning = true;
      },
      pause() {
        halt();
        if (tape.state === 'recording') tape.pause();
      },
      isRecording: () => tape.state === 'recording',
      duration: () => Math.round(duration()),
      level: meter.level,
      async finish() {
        await close();
        const sound = new Blob(pieces, { type: tape.mimeType });
        return sound.size ? URL.createObjectURL(sound) : null;
      },
      drop: close,
    };
  },
};
