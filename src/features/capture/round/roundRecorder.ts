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

const remove = (uri?: string) => void (uri && files.remove(uri).catch(() => {}));

export type RoundRecorder = ReturnType<typeof createRoundRecorder>;

/** `owner` returns the current texts and callbacks. */
export function createRoundRecorder(owner: () => RoundOwner) {
  const view = createStore(IDLE);
  /** The recording continues, or will start, without the finger. */
  let isHandsFree = false;
  let lens: LensHandle | null = null;
  let film: Film | null = null;
  let isClosed = false;
  /** Another screen or app covers this one. It may need the camera, or show something that must not be recorded. */
  let isHidden = false;
  /** The user learns of an interrupted recording on returning to the chat: an alert would cover the call that rings. */
  let isUntold = false;
  let opening: ReturnType<typeof setTimeout> | undefined;
  let ticking: ReturnType<typeof setInterval> | undefined;

  const phase = () => view.get().phase;
  const show = (changed: Partial<RoundView>) => view.set((old) => ({ ...old, ...changed }));
  const isFilming = () => phase() === 'hold' || phase() === 'locked';

  function reset(): void {
    clearTimeout(opening);
    clearInterval(ticking);
    film = null;
    view.set(IDLE);
  }

  function fail(): void {
    reset();
    showAlert('', owner().t.cameraUnavailable);
  }

  async function hasRoom(): Promise<boolean> {
    const free = await files.freeSpace().catch(() => 0);
    // 0 means that the free space is unknown.
    return !free || free >= LEAST_FREE_SPACE;
  }

  async function begin(handsFree: boolean): Promise<void> {
    if (phase() !== 'idle') return;
    const { t } = owner();
    const granted = await Promise.all([hasPermission('camera'), hasPermission('microphone')]);
    if (granted.includes(false)) {
      finger.drop();
      if (await ensurePermission('camera', t)) await ensurePermission('microphone', t);
      return;
    }
    const isRoomy = await hasRoom();
    if (isClosed || isHidden || phase() !== 'idle' || !(handsFree || finger.isDown())) return;
    if (!isRoomy) {
      finger.drop();
      showAlert('', t.lowStorage);
      return;
    }
    isHandsFree = handsFree;
    // Sounds that the app plays would be in the recording.
    claimExternalAudio(() => {});
    view.set({ ...IDLE, phase: 'starting' });
    opening = setTimeout(fail, CAMERA_PATIENCE_MS);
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

  async function finish(done: Film, uri: string | null): Promise<void> {
    const isDropped = () => film !== done;
    if (isDropped()) return remove(uri ?? undefined);
    clearInterval(ticking);
    const ms = Math.min(ROUND_MAX_MS, (done.endedAt ?? Date.now()) - done.startedAt);
    const isFull = ms >= ROUND_MAX_MS - TOLERANCE_MS;
    const byItself: Decision = isFull && phase() === 'hold' ? 'send' : 'review';
    const size = uri ? await fileSize(uri) : 0;
    if (!uri || !size || ms < SHORTEST_MS) {
      remove(uri ?? undefined);
      if (isDropped()) return;
      reset();
      if (ms < SHORTEST_MS) hapticWarning();
      else showAlert('', owner().t.cameraUnavailable);
      return;
    }
    const still = await videoTools.frame(uri, STILL_AT_MS).catch(() => null);
    // The user may have deleted the video meanwhile.
    if (isDropped()) {
      remove(uri);
      remove(still?.uri);
      return;
    }
    const { width, height } = still ?? { width: SIDE, height: SIDE };
    const thumbUri = still?.uri;
    const clip: MediaItem = { kind: 'video', uri, width, height, durationMs: ms, size, thumbUri, round: true };
    const { once } = view.get();
    reset();
    if ((done.after ?? byItself) === 'send') return owner().onSend(clip, once);
    view.set({ ...IDLE, phase: 'review', ms, clip, once });
    isUntold = !done.after && !isFull;
    tellInterruption();
  }

  function tellInterruption(): void {
    if (!isUntold || isHidden) return;
    isUntold = false;
    if (phase() === 'review') showAlert('', owner().t.recordingInterrupted);
  }

  function cancel(): void {
    const { clip } = view.get();
    if (phase() === 'idle') return;
    finger.drop();
    hapticWarning();
    if (clip) {
      remove(clip.uri);
      remove(clip.thumbUri);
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
      clearTimeout(opening);
      if (!finger.isDown() && !isHandsFree) {
        reset();
        hapticWarning();
        return;
      }
      const started: Film = { startedAt: Date.now() };
      film = started;
      lens.film({ maxMs: ROUND_MAX_MS, maxBytes: MOST_BYTES }).then(
        (uri) => finish(started, uri),
        () => finish(started, null),
      );
      show({ phase: isHandsFree ? 'locked' : 'hold' });
      hapticTick();
      owner().onRecording?.();
      let ticks = 0;
      ticking = setInterval(() => tick(started, ++ticks), TICK_MS);
    },

    onMountError(): void {
      if (phase() !== 'idle' && phase() !== 'review') fail();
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
      isHidden = hidden;
      if (hidden && (isFilming() || phase() === 'starting')) stop();
      tellInterruption();
    },

    /** Called when the message composer unmounts. A video that the user has already sent still goes out. */
    close(): void {
      isClosed = true;
      finger.drop();
      const { clip } = view.get();
      remove(clip?.uri);
      remove(clip?.thumbUri);
      if (film) stop('cancel');
      else reset();
    },
  };
}
