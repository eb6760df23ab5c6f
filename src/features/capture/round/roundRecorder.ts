/**
 * Records a round video, while the user holds the button or hands-free. Owns the camera while recording, and the video file
 * until it is sent or deleted.
 */

import { claimExternalAudio } from '@/bubbles/voice/player';
import { showAlert } from '@/foundation/alerts';
import { hapticTick, hapticWarning } from '@/foundation/phone/haptics';
import { createStore } from '@/foundation/stores/store';
import { createHoldGesture, NOT_SLID, type Slid } from '@/foundation/ui/holdGesture';
import { ensurePermission, hasPermission } from '@/foundation/ui/permissions';
import type { Dictionary } from '@/i18n/en';
import { MEDIA_DEFAULTS } from '@/media/limits';
import type { MediaItem } from '@/media/pick';
import { fileSize } from '@/media/upload';
import { files } from '@/platform/files';
import { videoTools } from '@/platform/videoTools';
import type { LensHandle } from '../camera/Lens';

export const ROUND_MAX_MS = MEDIA_DEFAULTS.roundVideoMaxMs;
const SHORTEST_MS = 1000;
/** Cameras stop this much before or after the time limit. */
const TOLERANCE_MS = 1500;
const MOST_BYTES = MEDIA_DEFAULTS.roundVideoMaxBytes;
const LEAST_FREE_SPACE = 40 * 1_048_576;
const HOLD_MS = 300;
const CAMERA_PATIENCE_MS = 7000;
const TICK_MS = 200;
const TICKS_PER_REPORT = 10;
const STILL_AT_MS = 300;
const SIDE = 480;

/**
 * "starting": the camera is opening. "hold": records while the finger is down. "locked": records hands-free. "review": the
 * user can watch the video before sending it.
 */
type RoundPhase = 'idle' | 'starting' | 'hold' | 'locked' | 'review';

interface RoundView {
  phase: RoundPhase;
  ms: number;
  slid: Slid;
  clip: MediaItem | null;
  /** Each receiver may open it once. */
  once: boolean;
}

export interface RoundOwner {
  t: Dictionary;
  /** Shows the others in the chat that the user is recording. */
  onRecording?: () => void;
  /** Switches back to voice messages. */
  onSwitch: () => void;
  onSend: (clip: MediaItem, once: boolean) => void;
}

type Decision = 'send' | 'review';

interface Film {
  startedAt: number;
  /** When the recording was stopped. The camera may deliver the file later. */
  endedAt?: number;
  /** What to do with the video. Undefined if the recording ended by itself. */
  after?: Decision;
}

const IDLE: RoundView = { phase: 'idle', ms: 0, slid: NOT_SLID, clip: null, once: false };

const remove = (uri?: string | null) => void (uri && files.remove(uri).catch(() => {}));

function removeClip(clip: MediaItem | null): void {
  remove(clip?.uri);
  remove(clip?.thumbUri);
}

const lengthOf = ({ startedAt, endedAt = Date.now() }: Film) => Math.min(ROUND_MAX_MS, endedAt - startedAt);
const isFull = (ms: number) => ms >= ROUND_MAX_MS - TOLERANCE_MS;

/** Describes a finished video, with its first picture. */
async function clipOf(uri: string, durationMs: number, size: number): Promise<MediaItem> {
  const still = await videoTools.frame(uri, STILL_AT_MS).catch(() => null);
  const { width, height } = still ?? { width: SIDE, height: SIDE };
  return { kind: 'video', uri, width, height, durationMs, size, thumbUri: still?.uri, round: true };
}

async function hasFreeSpace(): Promise<boolean> {
  const free = await files.freeSpace().catch(() => 0);
  // 0 means that the free space is unknown.
  return !free || free >= LEAST_FREE_SPACE;
}

export type RoundRecorder = ReturnType<typeof createRoundRecorder>;

/** `owner` returns the current texts and callbacks. */
export function createRoundRecorder(owner: () => RoundOwner) {
  const view = createStore(IDLE);
  let lens: LensHandle | null = null;
  /** The recording that is running or being prepared for review. */
  let film: Film | null = null;
  /** The recording continues, or will start, without the finger. */
  let isHandsFree = false;
  /** The user learns of an interrupted recording on returning to the chat: an alert would cover the call that rings. */
  let isUntold = false;
  const composer = {
    isClosed: false,
    /** Another screen or app covers this one. It may need the camera, or show something that must not be recorded. */
    isHidden: false,
  };
  const timers: { opening?: ReturnType<typeof setTimeout>; ticking?: ReturnType<typeof setInterval> } = {};

  const phase = () => view.get().phase;
  const isUsingCamera = () => phase() !== 'idle' && phase() !== 'review';
  const show = (changed: Partial<RoundView>) => view.set((old) => ({ ...old, ...changed }));

  function reset(): void {
    clearTimeout(timers.opening);
    clearInterval(timers.ticking);
    film = null;
    view.set(IDLE);
  }

  function fail(): void {
    reset();
    showAlert('', owner().t.cameraUnavailable);
  }

  /** Opens the camera, which then calls `onCameraReady`. */
  async function begin(handsFree: boolean): Promise<void> {
    if (phase() !== 'idle') return;
    const { t } = owner();
    const granted = await Promise.all([hasPermission('camera'), hasPermission('microphone')]);
    if (granted.includes(false)) {
      finger.drop();
      if (await ensurePermission('camera', t)) await ensurePermission('microphone', t);
      return;
    }
    const hasSpace = await hasFreeSpace();
    if (composer.isClosed || composer.isHidden || phase() !== 'idle' || !(handsFree || finger.isDown())) return;
    if (!hasSpace) {
      finger.drop();
      showAlert('', t.lowStorage);
      return;
    }
    isHandsFree = handsFree;
    // Sounds that the app plays would be in the recording.
    claimExternalAudio(() => {});
    view.set({ ...IDLE, phase: 'starting' });
    timers.opening = setTimeout(fail, CAMERA_PATIENCE_MS);
  }

  function startFilming(camera: LensHandle): void {
    const started: Film = { startedAt: Date.now() };
    film = started;
    camera.film({ maxMs: ROUND_MAX_MS, maxBytes: MOST_BYTES }).then(
      (uri) => finish(started, uri),
      () => finish(started, null),
    );
    show({ phase: isHandsFree ? 'locked' : 'hold' });
    hapticTick();
    owner().onRecording?.();
    let ticks = 0;
    timers.ticking = setInterval(() => tick(started, ++ticks), TICK_MS);
  }

  function tick(started: Film, ticks: number): void {
    const ms = Date.now() - started.startedAt;
    show({ ms: Math.min(ROUND_MAX_MS, ms) });
    if (ticks % TICKS_PER_REPORT === 0) owner().onRecording?.();
    if (ms > ROUND_MAX_MS + TOLERANCE_MS) stop(phase() === 'hold' ? 'send' : 'review');
  }

  /** Without a decision, the user reviews the video. A video that the user has sent can't be cancelled. */
  function stop(after?: Decision | 'cancel'): void {
    if (!film) {
      if (phase() !== 'review') reset();
      return;
    }
    if (film.after === 'send') return;
    film.endedAt ??= Date.now();
    if (after !== 'cancel') film.after = after ?? film.after;
    try {
      lens?.stop();
    } catch {
      reset();
    }
    // `finish` removes the file when the camera delivers it.
    if (after === 'cancel') reset();
  }

  /** The camera has delivered the file of a recording, or null if it failed. */
  async function finish(done: Film, uri: string | null): Promise<void> {
    // The user may delete the video at any time, also while it is being prepared.
    const isDropped = () => film !== done;
    if (isDropped()) return remove(uri);
    clearInterval(timers.ticking);
    const ms = lengthOf(done);
    const byItself: Decision = isFull(ms) && phase() === 'hold' ? 'send' : 'review';
    const size = uri ? await fileSize(uri) : 0;
    if (!uri || !size || ms < SHORTEST_MS) {
      remove(uri);
      if (isDropped()) return;
      reset();
      if (ms < SHORTEST_MS) hapticWarning();
      else showAlert('', owner().t.cameraUnavailable);
      return;
    }
    const clip = await clipOf(uri, ms, size);
    if (isDropped()) return removeClip(clip);
    const { once } = view.get();
    reset();
    if ((done.after ?? byItself) === 'send') return owner().onSend(clip, once);
    view.set({ ...IDLE, phase: 'review', ms, clip, once });
    isUntold = !done.after && !isFull(ms);
    tellInterruption();
  }

  function tellInterruption(): void {
    if (!isUntold || composer.isHidden) return;
    isUntold = false;
    if (phase() === 'review') showAlert('', owner().t.recordingInterrupted);
  }

  function cancel(): void {
    const { clip } = view.get();
    if (phase() === 'idle') return;
    finger.drop();
    hapticWarning();
    if (clip) {
      removeClip(clip);
      reset();
    } else stop('cancel');
  }

  const finger = createHoldGesture({
    tapMs: HOLD_MS,
    onTap: () => owner().onSwitch(),
    onHold: () => void begin(false),
    onLift() {
      if (phase() === 'idle') return;
      show({ slid: NOT_SLID });
      if (phase() === 'hold') stop('send');
      else if (phase() === 'starting' && !isHandsFree) {
        reset();
        hapticWarning();
      }
    },
    /** The recording continues hands-free, so that nothing is lost. */
    onLetGo() {
      isHandsFree = true;
      if (phase() === 'hold') show({ phase: 'locked', slid: NOT_SLID });
    },
    sliding: {
      isOn: () => !film?.after && (phase() === 'starting' || phase() === 'hold'),
      onSlide: (slid) => show({ slid }),
      onCancel: cancel,
      onLock() {
        if (isHandsFree) return;
        isHandsFree = true;
        show({ slid: NOT_SLID, phase: phase() === 'hold' ? 'locked' : 'starting' });
        hapticTick();
      },
    },
  });

  return {
    view,
    cancel,

    bindCamera(handle: LensHandle | null): void {
      if (handle) lens = handle;
    },

    onCameraReady(): void {
      if (phase() !== 'starting' || film || !lens) return;
      clearTimeout(timers.opening);
      if (finger.isDown() || isHandsFree) startFilming(lens);
      else {
        reset();
        hapticWarning();
      }
    },

    onMountError(): void {
      if (isUsingCamera()) fail();
    },

    touch: {
      ...finger,
      press(now: number): void {
        // The last video may still be in preparation.
        if (phase() === 'idle') finger.press(now);
      },
      activate: () => void begin(true),
    },

    toggleOnce: () => show({ once: !view.get().once }),

    send(): void {
      const { clip, once } = view.get();
      if (clip) {
        reset();
        owner().onSend(clip, once);
      } else stop('send');
    },

    review: () => stop('review'),

    switchBack: () => owner().onSwitch(),

    setHidden(hidden: boolean): void {
      composer.isHidden = hidden;
      if (hidden && isUsingCamera()) stop();
      tellInterruption();
    },

    /** Called when the message composer unmounts. A video that the user has already sent still goes out. */
    close(): void {
      composer.isClosed = true;
      finger.drop();
      removeClip(view.get().clip);
      if (film) stop('cancel');
      else reset();
    },
  };
}
