import { attachAlertHost } from '@/foundation/alerts';
import { stringsFor } from '@/i18n/engine';
import { createVoiceClip } from './voiceClip';

/** Fake microphone that runs on the fake timers. Like a real one, it loses its duration when it is closed. */
function fakeMicrophone() {
  const ends: string[] = [];
  const open = async () => {
    let since = Date.now();
    const end = (how: string) => {
      ends.push(how);
      since = Date.now();
    };
    return {
      record: () => {
        since = Date.now();
      },
      pause: () => {},
      isRecording: () => true,
      duration: () => Date.now() - since,
      level: () => -50,
      finish: async () => {
        end('kept');
        return 'clip.m4a';
      },
      drop: async () => end('dropped'),
    };
  };
  return { ends, recorder: { open } };
}

const pass = (ms: number) => jest.advanceTimersByTimeAsync(ms);

const alerts: (string | undefined)[] = [];
attachAlertHost((...raised) => alerts.push(...raised.map(({ message }) => message)));

beforeEach(() => {
  jest.useFakeTimers();
  alerts.length = 0;
  Object.assign(navigator, { permissions: { query: async () => ({ state: 'granted' }) } });
});
afterEach(() => jest.useRealTimers());

async function record(ms: number) {
  const { ends, recorder } = fakeMicrophone();
  const voice = createVoiceClip(() => ({ t: stringsFor('en'), tooShort: 'too short' }), recorder);
  await voice.start();
  await pass(ms);
  return { voice, ends };
}

test.each([
  ['0.9 s', 900, { phase: 'idle' }, ['dropped'], ['too short']],
  ['a second', 1000, { phase: 'review', clip: { uri: 'clip.m4a', ms: 1000 } }, ['kept'], []],
  ['more than a minute', 70_000, { phase: 'review', clip: { uri: 'clip.m4a', ms: 60_000 } }, ['kept'], []],
])('A recording of %s is kept, or rejected as too short', async (_, ms, view, ended, told) => {
  const { voice, ends } = await record(ms);
  await voice.stop();
  expect([voice.view.get(), ends, alerts]).toEqual([view, ended, told]);
});

test('Stopping just as the time limit is reached keeps the recording', async () => {
  const { voice, ends } = await record(59_900);
  await Promise.all([voice.stop(), voice.stop(), pass(1000)]);
  expect([voice.view.get().phase, ends, alerts]).toEqual(['review', ['kept'], []]);
});

test('Leaving the screen while recording deletes the recording', async () => {
  const { voice, ends } = await record(5000);
  voice.close();
  await pass(60_000);
  expect([ends, alerts]).toEqual([['dropped'], []]);
});

test('A recording that could not be posted can be posted again', async () => {
  const { voice } = await record(2000);
  await voice.stop();
  const posted: string[] = [];
  const send = async ({ uri }: { uri: string }) => void posted.push(uri);
  await voice.post(send);
  await voice.post(send);
  expect([posted, voice.view.get().phase]).toEqual([['clip.m4a', 'clip.m4a'], 'review']);
});
