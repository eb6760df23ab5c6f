import { attachAlertHost } from '@/foundation/alerts';
import { stringsFor } from '@/i18n/engine';
import type { MediaItem } from '@/media/pick';
import { files } from '@/platform/files';
import { FILM, startFakeCamera } from '../camera/Lens.cases';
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
  /** Holds the button until the camera is open, and then for `ms`. */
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
  /** The durations of the sent videos in ms. */
  sent?: number[];
  /** The video file still exists. */
  kept?: boolean;
  alert?: string;
}

test.each<[what: string, gesture: (started: Started) => unknown, end: End]>([
  [
    'a tap switches back to voice messages',
    async ({ r, lift, onSwitch }) => {
      r.touch.press(Date.now());
      await pass(200);
      lift();
      expect(onSwitch).toHaveBeenCalledTimes(1);
    },
    {},
  ],
  [
    'releasing the button sends the video',
    async ({ hold, lift }) => {
      await hold(1000);
      lift();
    },
    { sent: [1000], kept: true },
  ],
  [
    'a video that is too short is discarded',
    async ({ hold, lift }) => {
      await hold(900);
      lift();
    },
    {},
  ],
  [
    'releasing the button before the camera is ready records nothing',
    async ({ r, lift }) => {
      r.touch.press(Date.now());
      await pass(310);
      lift();
      r.onCameraReady();
    },
    {},
  ],
  [
    'sliding up before the camera is ready records hands-free',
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
    'sliding back cancels, even if the finger also moves up',
    async ({ r, hold, lift }) => {
      await hold(2000);
      r.touch.slide(120, 90);
      lift();
    },
    {},
  ],
  [
    'the next touch cannot cancel a sent video',
    async ({ r, hold, lift }) => {
      await hold(2000);
      lift();
      r.touch.press(Date.now());
      r.touch.slide(120, 0);
    },
    { sent: [2000], kept: true },
  ],
  [
    'holding the button until the time limit sends the video',
    ({ hold }) => hold(60_000),
    { sent: [60_000], kept: true },
  ],
  [
    'a hands-free recording waits for review at the time limit',
    async ({ r, hold }) => {
      await hold(1000);
      r.touch.slide(0, 81);
      await pass(60_000);
    },
    { phase: 'review', kept: true },
  ],
  [
    'a recording that a call interrupts is kept for review, and the user learns of it after the call',
    async ({ r, hold }) => {
      await hold(2000);
      r.touch.letGo();
      expect(r.view.get().phase).toBe('locked');
      r.setHidden(true);
      await pass(500);
      expect(alerts).toEqual([]);
      r.setHidden(false);
    },
    { phase: 'review', kept: true, alert: t.recordingInterrupted },
  ],
  [
    'deleting a video while its review is being prepared',
    async ({ r, hold }) => {
      await hold(2000);
      r.touch.letGo();
      r.review();
      r.cancel();
    },
    {},
  ],
  [
    'deleting a video during its review',
    async ({ r, hold }) => {
      await hold(2000);
      r.review();
      await pass(100);
      r.cancel();
    },
    {},
  ],
  [
    'leaving the chat discards the running recording',
    async ({ r, hold }) => {
      await hold(2000);
      r.close();
    },
    {},
  ],
  [
    'leaving the chat right after sending still sends the video',
    async ({ r, hold, lift }) => {
      await hold(2000);
      lift();
      r.close();
    },
    { sent: [2000], kept: true },
  ],
  [
    'a camera that does not open shows an error',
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

test('view-once applies only to the video for which it was chosen', async () => {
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
