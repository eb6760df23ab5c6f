/**
 * Records a round video, while the user holds the button or hands-free. Owns the camera while recording, and the video file
 * until it is sent or deleted.
 */
import { showAlert } from '@/foundation/alerts';
import { hapticTick, hapticWarning } from '@/foundation/phone/haptics';
import { createStore } from '@/foundation/stores/store';
import { ensurePermission, hasPermission } from '@/foundation/ui/permissions';
import type { Dictionary } from '@/i18n/en';
import { MEDIA_DEFAULTS } from '@/media/limits';
import type { MediaItem } from '@/media/pick';
import { fileSize } from '@/media/upload';
import { claimExternalAudio } from '@/messages/voice/player';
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
const CANCEL_AT = 110;
const LOCK_AT = 80;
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
  /** How far the finger has slid towards cancelling and towards locking, in points. */
  slid: { back: number; up: number };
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

const NOT_SLID = { back: 0, up: 0 };
const IDLE: RoundView = { phase: 'idle', ms: 0, slid: NOT_SLID, clip: null, once: false };

const remove = (uri?: string) => void (uri && files.remove(uri).catch(() => {}));

export type RoundRecorder = ReturnType<typeof createRoundRecorder>;

/** `owner` returns the current texts and callbacks. */
export function createRoundRecorder(owner: () => RoundOwner) {
  const view = createStore(IDLE);
  const finger = { isDown: false, at: 0, wantsLock: false };
  let lens: LensHandle | null = null;
  let film: Film | null = null;
  let isClosed = false;
  /** Another screen or app covers this one. It may need the camera, or show something that must not be recorded. */
  let isHidden = false;
  /** The user learns of an interrupted recording on returning to the chat: an alert would cover the call that rings. */
  let isUntold = false;
  let holding: ReturnType<typeof setTimeout> | undefined;
  let opening: ReturnType<typeof setTimeout> | undefined;
  let ticking: ReturnType<typeof setInterval> | undefined;

  const phase = () => view.get().phase;
  const show = (changed: Partial<RoundView>) => view.set((old) => ({ ...old, ...changed }));
  const isFilming = () => phase() === 'hold' || phase() === 'locked';

  function reset(): void {
    clearTimeout(holding);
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
      finger.isDown = false;
      if (await ensurePermission('camera', t)) await ensurePermission('microphone', t);
      return;
    }
    const isRoomy = await hasRoom();
    if (isClosed || isHidden || phase() !== 'idle' || !(handsFree || finger.isDown)) return;
    if (!isRoomy) {
      finger.isDown = false;
      showAlert('', t.lowStorage);
      return;
    }
    finger.wantsLock = handsFree;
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
    clearTimeout(holding);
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
    finger.isDown = false;
    hapticWarning();
    if (clip) {
      remove(clip.uri);
      remove(clip.thumbUri);
      reset();
    } else stop('cancel');
  }

  return {
    view,
    cancel,

    bindCamera(handle: LensHandle | null): void {
      if (handle) lens = handle;
    },

    onCameraReady(): void {
      if (phase() !== 'starting' || film || !lens) return;
      clearTimeout(opening);
      if (!finger.isDown && !finger.wantsLock) {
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
      show({ phase: finger.wantsLock ? 'locked' : 'hold' });
      hapticTick();
      owner().onRecording?.();
      let ticks = 0;
      ticking = setInterval(() => tick(started, ++ticks), TICK_MS);
    },

    onMountError(): void {
      if (phase() !== 'idle' && phase() !== 'review') fail();
    },

    touch: {
      press(now: number): void {
        Object.assign(finger, { isDown: true, at: now, wantsLock: false });
        clearTimeout(holding);
        holding = setTimeout(() => finger.isDown && begin(false), HOLD_MS);
      },

      /** How far the finger has moved towards the start of the row and upwards. Movements in the other direction count as 0. */
      slide(toBack: number, toTop: number): void {
        if (!finger.isDown || film?.after || (phase() !== 'starting' && phase() !== 'hold')) return;
        const slid = { back: Math.max(0, toBack), up: Math.max(0, toTop) };
        if (slid.back > CANCEL_AT) cancel();
        else if (slid.up > LOCK_AT) {
          if (finger.wantsLock) return;
          finger.wantsLock = true;
          show({ slid: NOT_SLID, phase: phase() === 'hold' ? 'locked' : 'starting' });
          hapticTick();
        } else show({ slid });
      },

      release(now: number): void {
        if (!finger.isDown) return;
        finger.isDown = false;
        if (phase() === 'idle') {
          clearTimeout(holding);
          if (now - finger.at < HOLD_MS) owner().onSwitch();
          return;
        }
        show({ slid: NOT_SLID });
        if (phase() === 'hold') stop('send');
        else if (phase() === 'starting' && !finger.wantsLock) {
          reset();
          hapticWarning();
        }
      },

      /** The system took over the touch. The recording continues hands-free, so that nothing is lost. */
      letGo(): void {
        finger.isDown = false;
        finger.wantsLock = true;
        if (phase() === 'hold') show({ phase: 'locked', slid: NOT_SLID });
      },

      activate(): void {
        begin(true);
      },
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
      const { clip } = view.get();
      remove(clip?.uri);
      remove(clip?.thumbUri);
      if (film) stop('cancel');
      else reset();
    },
  };
}
