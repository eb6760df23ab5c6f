import { stringsFor } from '@/i18n/engine';
import { type Clip, createVoiceNote } from './voiceNote';

/** Stands in for the system's microphone and follows the test's clock. */
function fakeMicrophone() {
  const tape = { since: 0, done: 0, running: false, level: -50, dropped: 0 };
  const duration = () => tape.done + (tape.running ? Date.now() - tape.since : 0);
  const recording = {
    record: () => Object.assign(tape, { running: true, since: Date.now() }),
    pause: () => Object.assign(tape, { done: duration(), running: false }),
    isRecording: () => tape.running,
    duration,
    level: () => tape.level,
    finish: async () => 'note.m4a',
    drop: async () => {
      tape.dropped += 1;
    },
  };
  const open = async () => {
    Object.assign(tape, { done: 0, running: false });
    return recording;
  };
  return { tape, recorder: { open } };
}

const pass = (ms: number) => jest.advanceTimersByTimeAsync(ms);

function start() {
  const { tape, recorder } = fakeMicrophone();
  const sent: Clip[] = [];
  const say = jest.fn();
  const switchToVideo = jest.fn();
  const owner = { t: stringsFor('en'), send: (clip: Clip) => sent.push(clip), sayRecording: say, switchToVideo };
  const voice = createVoiceNote(() => owner, recorder);
  return { voice, sent, tape, say, switchToVideo };
}
type Voice = ReturnType<typeof start>['voice'];

beforeEach(() => {
  jest.useFakeTimers();
  Object.assign(navigator, { permissions: { query: async () => ({ state: 'granted' }) } });
});
afterEach(() => jest.useRealTimers());

const hold = async (voice: Voice, ms: number) => {
  voice.press(Date.now());
  await pass(ms);
};

test.each<[what: string, gesture: (voice: Voice) => Promise<void>, mode: string, sent: number, dropped: number]>([
  [
    'releasing the button after a while sends the note',
    async (voice) => {
      await hold(voice, 900);
      voice.release(Date.now());
    },
    'idle',
    1,
    0,
  ],
  [
    'releasing the button too early discards the note',
    async (voice) => {
      await hold(voice, 600);
      voice.release(Date.now());
    },
    'idle',
    0,
    1,
  ],
  [
    'releasing the button before the microphone is ready records hands-free',
    async (voice) => {
      voice.press(Date.now());
      voice.release(Date.now() + 400);
    },
    'locked',
    0,
    0,
  ],
  [
    'the second tap of a double tap on the send button is ignored',
    async (voice) => {
      voice.noteSent(Date.now());
      voice.press(Date.now() + 200);
      voice.release(Date.now() + 260);
    },
    'idle',
    0,
    0,
  ],
  [
    'sliding back beyond the limit discards the note',
    async (voice) => {
      await hold(voice, 900);
      voice.slide(110, 0);
      expect(voice.view.get().mode).toBe('hold');
      voice.slide(111, 200);
      voice.release(Date.now());
    },
    'idle',
    0,
    1,
  ],
  [
    'sliding up locks the recording, and later movement is ignored',
    async (voice) => {
      await hold(voice, 900);
      voice.slide(0, 80);
      expect(voice.view.get().mode).toBe('hold');
      voice.slide(0, 81);
      voice.slide(200, 0);
      voice.release(Date.now());
    },
    'locked',
    0,
    0,
  ],
  [
    'another screen that covers the chat pauses the note',
    async (voice) => {
      await hold(voice, 900);
      voice.setHidden(true);
      voice.release(Date.now());
    },
    'paused',
    0,
    0,
  ],
  [
    'leaving the chat before the microphone is ready records nothing',
    async (voice) => {
      voice.press(Date.now());
      voice.setHidden(true);
    },
    'idle',
    0,
    1,
  ],
])('%s', async (_, gesture, mode, count, dropped) => {
  const { voice, sent, tape } = start();
  await gesture(voice);
  await pass(10);
  expect([voice.view.get().mode, sent.length, tape.dropped]).toEqual([mode, count, dropped]);
});

test.each<[when: string, ms: number, dropped: number]>([
  ['before the microphone is ready', 0, 1],
  ['while it records', 200, 1],
])('a tap switches to videos and records nothing: %s', async (_, ms, dropped) => {
  const { voice, sent, tape, switchToVideo } = start();
  voice.press(Date.now());
  await pass(ms);
  voice.release(Date.now() + 60);
  await pass(2000);
  expect([voice.view.get().mode, sent.length, tape.dropped]).toEqual(['idle', 0, dropped]);
  expect(switchToVideo).toHaveBeenCalledTimes(1);
});

test('a paused voice note can be resumed, played and sent; closing the chat sends nothing', async () => {
  const { voice, sent, tape } = start();
  voice.activate();
  await pass(500);
  voice.pauseRecording();
  await pass(5000);
  voice.resumeRecording();
  await pass(500);
  voice.pauseRecording();
  expect(await voice.listen()).toMatchObject({ uri: 'note.m4a', ms: 1000 });
  await voice.send();
  expect(sent).toHaveLength(1);

  voice.activate();
  await pass(2000);
  voice.close();
  expect([sent.length, tape.dropped]).toEqual([1, 1]);
});

test.each<[what: string, act: (voice: Voice) => unknown, sent: number]>([
  ['sent', (voice) => voice.send(), 1],
  ['deleted', (voice) => voice.cancel(), 0],
])('a voice note can be %s while it is being prepared for playing', async (_, act, count) => {
  const { voice, sent } = start();
  voice.activate();
  await pass(1000);
  voice.pauseRecording();
  const heard = [voice.listen(), voice.listen()];
  expect(voice.view.get().mode).toBe('paused');
  act(voice);
  expect(await Promise.all(heard)).toEqual([null, null]);
  expect([voice.view.get().mode, sent.length]).toEqual(['idle', count]);
});

test('a voice note stops at the time limit, and its waveform still shows one loud moment at the start', async () => {
  const { voice, sent, tape } = start();
  voice.activate();
  await pass(100);
  tape.level = 0;
  await pass(100);
  tape.level = -50;
  jest.advanceTimersByTime(900_000);
  expect(voice.view.get()).toMatchObject({ mode: 'paused', ms: expect.closeTo(900_000, -3) });
  voice.resumeRecording();
  expect(voice.view.get().mode).toBe('paused');
  await voice.send();
  expect(sent[0]!.wave).toBe(`9${'0'.repeat(39)}`);
});
