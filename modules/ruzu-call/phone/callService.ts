/**
 * Keeps a call running while the app is in the background, with Android's foreground service. Its notification has a button
 * to hang up. The service also emits ticks, because Android slows down all other timers in the background.
 */
// biome-ignore lint/correctness/useReactNativePlatformComponents: the browser has a module of its own
import { PermissionsAndroid } from 'react-native';
import { appState } from '@/platform/appState';
import type { Operations } from '../operations';
import { emit } from './events';
import { inTurn, notifier, notifyKit, showNotice, silently } from './notifier';
import { phoneTexts } from './phoneTexts';

const ID = 'ongoing-call';
const CHANNEL = 'calls';
const TICK_MS = 15_000;
/** After this many ticks without a ping from the call's screen, the call counts as ended. */
const MOST_MISSED = 6;

export const HANG_UP = 'hangUp';

export interface ServiceFacts {
  isRunning: boolean;
  isInFront: boolean;
  video: boolean;
  microphone: boolean;
  camera: boolean;
}

/**
 * Android ends an app whose service has a type without the permission for it. In the background, it also refuses to start a
 * service or to change its types.
 */
export function serviceTypes({ isRunning, isInFront, video, microphone, camera }: ServiceFacts) {
  if (!isInFront) return isRunning ? 'keep' : 'none';
  const types = [microphone && ('microphone' as const), video && camera && ('camera' as const)].filter(
    (type) => !!type,
  );
  return types.length ? types : isRunning ? 'keep' : 'none';
}

let call: { video: boolean; title: string; since: number } | null = null;
/** Whether a call is running, including one joined by a link. */
export const isCalling = (): boolean => call !== null;
/** A call that replaces a running one takes over its service, but not its duration. */
export function restartClock(): void {
  if (call) call.since = Date.now();
}
let isRunning = false;
let missed = 0;
let timer: ReturnType<typeof setInterval> | undefined;
const ticking = new Set<() => void>();

function beat(): void {
  if (++missed > MOST_MISSED) stop().catch(() => {});
  else emit('onCallTick');
}

/** Resolves when the service may end. Android may start the service late, when the call is over or the next one has begun. */
const tick = () =>
  new Promise<void>((resolve) => {
    if (!isRunning) return resolve();
    ticking.add(resolve);
    timer ??= setInterval(beat, TICK_MS);
  });

function stopTicking(): void {
  clearInterval(timer);
  timer = undefined;
  for (const end of ticking) end();
  ticking.clear();
}

const isGranted = (permission: 'RECORD_AUDIO' | 'CAMERA') =>
  PermissionsAndroid.check(PermissionsAndroid.PERMISSIONS[permission]);

const follow = () =>
  inTurn(async () => {
    const [microphone, camera] = await Promise.all([isGranted('RECORD_AUDIO'), isGranted('CAMERA')]);
    if (!call) return;
    const { video, title, since } = call;
    const types = serviceTypes({ isRunning, isInFront: appState.appPhase() === 'active', video, microphone, camera });
    if (types === 'none') return;
    // Android ends an app whose service uses an unknown notification channel.
    if (!(await notifier().isChannelCreated(CHANNEL))) return;
    const { AndroidCategory, AndroidForegroundServiceType } = notifyKit();
    const typeOf = {
      microphone: AndroidForegroundServiceType.FOREGROUND_SERVICE_TYPE_MICROPHONE,
      camera: AndroidForegroundServiceType.FOREGROUND_SERVICE_TYPE_CAMERA,
    };
    const wasRunning = isRunning;
    if (!wasRunning) notifier().registerForegroundService(tick);
    isRunning = true;
    await showNotice({
      id: ID,
      title,
      body: '',
      data: {},
      channelId: CHANNEL,
      android: {
        category: AndroidCategory.CALL,
        ongoing: true,
        autoCancel: false,
        showChronometer: true,
        timestamp: since,
        ...silently(),
        ...(types !== 'keep' && {
          asForegroundService: true,
          foregroundServiceTypes: types.map((type) => typeOf[type]),
        }),
        actions: [{ title: phoneTexts().hangUp, pressAction: { id: HANG_UP } }],
      },
    }).catch((error) => {
      isRunning = wasRunning;
      throw error;
    });
  });

function stop(): Promise<void> {
  call = null;
  return inTurn(async () => {
    if (call || !isRunning) return;
    isRunning = false;
    stopTicking();
    await notifier().stopForegroundService();
  });
}

/** Ends a service that an earlier run of the script has left behind. */
export function endLostService(): Promise<void> {
  isRunning = true;
  return stop();
}

// A call that was answered in the background gets its service as soon as Android allows it.
appState.onAppPhase((phase) => {
  if (phase === 'active' && call && !isRunning) follow().catch(() => {});
});

export const callService: Partial<Operations> = {
  startCallService(video, title) {
    call = { video, title, since: call?.since ?? Date.now() };
    missed = 0;
    return follow();
  },
  stopCallService: stop,
  pingCallService() {
    missed = 0;
  },
};
