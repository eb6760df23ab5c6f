/*
 * Runs the camera object without a screen, against a fake lens and a fake clock. Each row of the
 * table acts as the user and the lens would, and the shared body then compares the delivered items
 * and the alerts. The tests call `onReady` themselves, because the fake lens never does.
 */
import { attachAlertHost } from '@/foundation/alerts';
import { stringsFor } from '@/i18n/engine';
import type { MediaItem } from '@/media/pick';
import { type Camera, createCamera } from './cameraState';
import { startFakeCamera } from './Lens.cases';

const t = stringsFor('en');
const CAN = { light: true, flip: true };
/**
 * The async variant also lets promises settle between timers, which the fake's awaited steps need.
 */
const pass = (ms: number) => jest.advanceTimersByTimeAsync(ms);

beforeEach(() => jest.useFakeTimers());
afterEach(() => {
  jest.restoreAllMocks();
  jest.useRealTimers();
});

/**
 * Press and release follow without any time between them, so this can't count as a hold.
 */
const tap = ({ shutter }: Camera) => {
  shutter.press();
  shutter.release();
};

/** Holds the shutter in photo mode until the camera can record, and then for `ms`. */
async function hold(camera: Camera, ms: number) {
  camera.shutter.press();
  await pass(400);
  // Stands for the lens reporting again after the change to video. Time before this isn't part of
  // the video, so `ms` is its expected length.
  camera.onReady(CAN);
  await pass(ms);
}

test.each<[what: string, use: (camera: Camera) => unknown, taken: Partial<MediaItem> | null, alerts: string[]]>([
  ['a double tap takes one photo', (camera) => [tap(camera), tap(camera)], { kind: 'image' }, []],
  [
    'holding the shutter records a video until the finger lifts',
    async (camera) => {
      // The expected size of 9 is the number of bytes the fake writes.
      await hold(camera, 2000);
      camera.shutter.release();
    },
    { kind: 'video', durationMs: 2000, size: 9 },
    [],
  ],
  [
    'releasing the shutter before the camera is ready records nothing',
    async (camera) => {
      camera.shutter.press();
      await pass(400);
      camera.shutter.release();
      // The camera gets ready only after the finger has lifted, and this must not start a video.
      camera.onReady(CAN);
      await pass(2000);
      expect(camera.state.get()).toMatchObject({ mode: 'picture', isFilming: false });
    },
    null,
    [],
  ],
  [
    'a video that is too short shows an error',
    async (camera) => {
      await hold(camera, 300);
      camera.shutter.release();
    },
    null,
    [t.cameraUnavailable],
  ],
  [
    'a video ends at the time limit',
    async (camera) => {
      await camera.choose('video');
      camera.onReady(CAN);
      tap(camera);
      // Runs past the limit of 15 seconds without a second tap, so only the limit can end the
      // video.
      await pass(20_000);
    },
    { kind: 'video', durationMs: 15_000 },
    [],
  ],
  [
    'a call that hides the camera ends the running video, which is kept',
    async (camera) => {
      await hold(camera, 2000);
      camera.leave();
    },
    { kind: 'video', durationMs: 2000 },
    [],
  ],
  [
    'closing the camera discards the running video',
    async (camera) => {
      await hold(camera, 2000);
      camera.close();
      // Leaving follows closing, as when the window unmounts, and must not deliver the video after
      // all.
      camera.leave();
    },
    null,
    [],
  ],
])('%s', async (_, use, taken, alerts) => {
  const raised: (string | undefined)[] = [];
  const stopAlerts = attachAlertHost((...all) => raised.push(...all.map(({ message }) => message)));
  const onDone = jest.fn();
  const camera = createCamera({ photoOnly: false, maxVideoMs: 15_000 }, () => ({ t, onDone, onClose() {} }));
  camera.bind(startFakeCamera());
  camera.onReady(CAN);
  await use(camera);
  // The fake ends a video 50 ms after `stop`, so the result needs some time to arrive.
  await pass(500);
  // The nesting reads as one call, with one argument, holding one item. A second delivery would
  // fail too.
  expect(onDone.mock.calls).toEqual(taken ? [[[expect.objectContaining(taken)]]] : []);
  expect(raised).toEqual(alerts);
  stopAlerts();
});
