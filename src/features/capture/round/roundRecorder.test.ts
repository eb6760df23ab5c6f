import { attachAlertHost } from '@/foundation/alerts';
import { stringsFor } from '@/i18n/engine';
import type { MediaItem } from '@/media/pick';
import { files } from '@/platform/files';
import { FILM, startFakeCamera } from '../camera/lens.cases';
import { createRoundRecorder } from './roundRecorder';

const t = stringsFor('en');
const pass = (ms: number) => jest.advanceTimersByTimeAsync(ms);

let alerts: (string | undefined)[] = [];
let stopAlerts: () => void;

beforeEach(() => {
  jest.useFakeTimers();
  alerts = [];
  stopAlerts = attachAlertHost((...raised) => alerts.push(...raised.map(({ message }) => message)));
});
afterEach(() => {
  stopAlerts();
  jest.restoreAllMocks();
  jest.useRealTimers();
});

function start() {
  const sent: [clip: MediaItem, once: boolean][] = [];
  const onSwitch = jest.fn();
  const r = createRoundRecorder(() => ({ t, onSwitch, onSend: (clip, once) => sent.push([clip, once]) }));
  r.bindCamera(startFakeCamera());
  /** The finger comes down, and the camera opens. */
  const hold = async (ms: number) => {
    r.touch.press(Date.now());
    await pass(310);
    r.onCameraReady();
    await pass(ms);
  };
  const lift = () => r.touch.release(Date.now());
  return { r, sent, onSwitch, hold, lift };
}
type Started = ReturnType<typeof start>;

interface End {
  phase?: string;
  /** Lengths of what was sent. */
  sent?: number[];
  /** The film is still there. */
  kept?: boolean;
  alert?: string;
}

test.each<[what: string, gesture: (started: Started) => unknown, end: End]>([
  [
    'a tap goes back to voice notes',
    async ({ r, lift, onSwitch }) => {
      r.touch.press(Date.now());
      await pass(200);
      lift();
      expect(onSwitch).toHaveBeenCalledTimes(1);
    },
    {},
  ],
  [
    'let go',
    async ({ hold, lift }) => {
      await hold(1000);
      lift();
    },
    { sent: [1000], kept: true },
  ],
  [
    'let go too soon',
    async ({ hold, lift }) => {
      await hold(900);
      lift();
    },
    {},
  ],
  [
    'let go before the camera is there',
    async ({ r, lift }) => {
      r.touch.press(Date.now());
      await pass(310);
      lift();
      r.onCameraReady();
    },
    {},
  ],
  [
    'slid up before the camera is there',
    async ({ r, lift }) => {
      r.touch.press(Date.now());
      await pass(310);
      r.touch.slide(0, 81);
      lift();
      r.onCameraReady();
    },
    { phase: 'locked', kept: true },
  ],
  [
    'slid back and up in one move',
    async ({ r, hold, lift }) => {
      await hold(2000);
      r.touch.slide(120, 90);
      lift();
    },
    {},
  ],
  [
    'the next touch cannot take back what was sent',
    async ({ r, hold, lift }) => {
      await hold(2000);
      lift();
      r.touch.press(Date.now());
      r.touch.slide(120, 0);
    },
    { sent: [2000], kept: true },
  ],
  ['held to the end', ({ hold }) => hold(60_000), { sent: [60_000], kept: true }],
  [
    'hands-free to the end',
    async ({ r, hold }) => {
      await hold(1000);
      r.touch.slide(0, 81);
      await pass(60_000);
    },
    { phase: 'review', kept: true },
  ],
  [
    'the system takes the finger, and then the screen',
    async ({ r, hold }) => {
      await hold(2000);
      r.touch.letGo();
      expect(r.view.get().phase).toBe('locked');
      r.setHidden(true);
    },
    { phase: 'review', kept: true, alert: t.recordingInterrupted },
  ],
  [
    'deleted while it is made ready to be watched',
    async ({ r, hold }) => {
      await hold(2000);
      r.touch.letGo();
      r.review();
      r.cancel();
    },
    {},
  ],
  [
    'deleted after it was watched',
    async ({ r, hold }) => {
      await hold(2000);
      r.review();
      await pass(100);
      r.cancel();
    },
    {},
  ],
  [
    'the chat is left while it records',
    async ({ r, hold }) => {
      await hold(2000);
      r.close();
    },
    {},
  ],
  [
    'the chat is left right after it was sent',
    async ({ r, hold, lift }) => {
      await hold(2000);
      lift();
      r.close();
    },
    { sent: [2000], kept: true },
  ],
  [
    'a camera that does not open',
    async ({ r }) => {
      r.touch.press(Date.now());
      await pass(7400);
    },
    { alert: t.cameraUnavailable },
  ],
])('%s', async (_, gesture, { phase = 'idle', sent = [], kept = false, alert }) => {
  await files.remove(FILM);
  const started = start();
  await gesture(started);
  await pass(500);
  expect({
    phase: started.r.view.get().phase,
    sent: started.sent.map(([clip]) => clip.durationMs),
    kept: !!(await files.info(FILM)),
    alerts,
  }).toEqual({ phase, sent, kept, alerts: alert ? [alert] : [] });
});

test('the choice that each may open it once goes with the film, and not with the next one', async () => {
  const { r, sent, hold } = start();
  for (const isOnce of [true, false]) {
    await hold(2000);
    r.touch.letGo();
    if (isOnce) r.toggleOnce();
    r.send();
    await pass(500);
    expect(sent.at(-1)).toEqual([expect.objectContaining({ kind: 'video', round: true, width: 480 }), isOnce]);
  }
});
