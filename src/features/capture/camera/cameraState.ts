/** The state of the camera screen, which takes one photo or one video. */

import { claimExternalAudio } from '@/bubbles/voice/player';
import { showAlert } from '@/foundation/alerts';
import { hapticTick } from '@/foundation/phone/haptics';
import { createStore } from '@/foundation/stores/store';
import { createHoldGesture } from '@/foundation/ui/holdGesture';
import { ensurePermission, hasPermission } from '@/foundation/ui/permissions';
import type { Dictionary } from '@/i18n/en';
import type { CameraRequest } from '@/media/ownCamera';
import type { MediaItem } from '@/media/pick';
import { fileSize } from '@/media/upload';
import { videoTools } from '@/platform/videoTools';
import type { LensAbilities, LensHandle } from './Lens';

const FLASHES = ['off', 'auto', 'on'] as const;
const TICK_MS = 200;
const HOLD_MS = 350;
const SHORTEST_MS = 500;
/** How far apart, in points, two fingers have to move for the maximum zoom. */
const ZOOM_WAY = 900;

interface CameraState {
  facing: 'front' | 'back';
  flash: (typeof FLASHES)[number];
  /** From 0 to 1. */
  zoom: number;
  mode: 'picture' | 'video';
  isReady: boolean;
  /** A photo is being taken, or a finished video is being prepared. */
  isBusy: boolean;
  isFilming: boolean;
  /** The user holds the shutter to record a video. */
  isHeld: boolean;
  ms: number;
  can: LensAbilities;
}

const START: CameraState = {
  facing: 'back',
  flash: 'off',
  zoom: 0,
  mode: 'picture',
  isReady: false,
  isBusy: false,
  isFilming: false,
  isHeld: false,
  ms: 0,
  can: { light: false, flip: false },
};

interface Owner {
  t: Dictionary;
  onDone: (items: MediaItem[]) => void;
  onClose: () => void;
}

interface Film {
  startedAt: number;
  /** When the recording was stopped. The camera may deliver the file later. */
  endedAt?: number;
  isDropped?: true;
}

interface Finger {
  pageX: number;
  pageY: number;
}

export type Camera = ReturnType<typeof createCamera>;

/** `owner` returns the current texts and callbacks. */
export function createCamera({ photoOnly, maxVideoMs }: CameraRequest, owner: () => Owner) {
  const state = createStore(START);
  const show = (changed: Partial<CameraState>) => state.set((old) => ({ ...old, ...changed }));
  let lens: LensHandle | null = null;
  let isClosed = false;
  let film: Film | null = null;
  let ticking: ReturnType<typeof setInterval> | undefined;
  let pinch = { distance: 0, zoom: 0 };

  function fail(): void {
    show({ isBusy: false, isFilming: false });
    showAlert('', owner().t.cameraUnavailable);
  }

  async function takePhoto(): Promise<void> {
    const { isReady, isBusy } = state.get();
    if (!isReady || isBusy || !lens) return;
    show({ isBusy: true });
    hapticTick();
    try {
      const photo = await lens.takePicture();
      if (!isClosed) owner().onDone([{ kind: 'image', ...photo }]);
    } catch {
      if (!isClosed) fail();
    }
  }

  function startFilm(): void {
    const { isReady, isBusy } = state.get();
    if (!isReady || isBusy || film || !lens) return;
    const started: Film = { startedAt: Date.now() };
    film = started;
    // Sounds that the app plays would be in the recording.
    claimExternalAudio(() => {});
    lens.film({ maxMs: maxVideoMs }).then(finish, () => finish(null));
    show({ isFilming: true, ms: 0 });
    hapticTick();
    ticking = setInterval(() => show({ ms: Math.min(maxVideoMs, Date.now() - started.startedAt) }), TICK_MS);
  }

  async function finish(uri: string | null): Promise<void> {
    clearInterval(ticking);
    const done = film;
    film = null;
    if (!done || done.isDropped) return;
    const ms = (done.endedAt ?? Date.now()) - done.startedAt;
    show({ isFilming: false, isHeld: false });
    if (!uri || ms < SHORTEST_MS) return isClosed ? undefined : fail();
    show({ isBusy: true });
    const [still, size] = await Promise.all([videoTools.frame(uri, 500).catch(() => null), fileSize(uri)]);
    const { width = 0, height = 0 } = still ?? {};
    const durationMs = Math.min(maxVideoMs, ms);
    owner().onDone([{ kind: 'video', uri, width, height, durationMs, size, ...(still && { thumbUri: still.uri }) }]);
  }

  function stopFilm(): void {
    if (film) film.endedAt ??= Date.now();
    lens?.stop();
  }
  const setMode = (mode: CameraState['mode']) => show({ mode, isReady: false });
  const mayNotListen = async () => !(await ensurePermission('microphone', owner().t));

  /** Holding the shutter in photo mode records a video. */
  async function hold(): Promise<void> {
    const isFree = () => state.get().mode === 'picture' && !state.get().isBusy && !film;
    if (photoOnly || !isFree()) return;
    if (!(await hasPermission('microphone'))) {
      await ensurePermission('microphone', owner().t);
      return;
    }
    if (!finger.isDown() || isClosed || !isFree()) return;
    show({ isHeld: true });
    setMode('video');
  }

  function lift(): void {
    if (!state.get().isHeld) return;
    show({ isHeld: false });
    if (film) stopFilm();
    else setMode('picture');
  }

  function tap(): void {
    if (state.get().mode === 'picture') takePhoto();
    else if (film) stopFilm();
    else startFilm();
  }

  const finger = createHoldGesture({ tapMs: HOLD_MS, onTap: tap, onHold: hold, onLift: lift, onLetGo: lift });

  function close(): void {
    if (film) film.isDropped = true;
    owner().onClose();
  }

  return {
    state,
    close,

    bind(handle: LensHandle | null): void {
      if (handle) lens = handle;
    },

    onReady(can: LensAbilities): void {
      show({ isReady: true, can });
      if (state.get().isHeld) startFilm();
    },

    /** Called when the camera can't start. */
    onFail(): void {
      showAlert('', owner().t.cameraUnavailable);
      close();
    },

    shutter: { ...finger, activate: tap },

    async choose(mode: CameraState['mode']): Promise<void> {
      const isFixed = () => film || state.get().isBusy || state.get().mode === mode;
      if (isFixed() || (mode === 'video' && (await mayNotListen())) || isClosed || isFixed()) return;
      setMode(mode);
    },

    nextFlash: () => show({ flash: FLASHES[(FLASHES.indexOf(state.get().flash) + 1) % FLASHES.length] }),

    flip(): void {
      const { facing, isBusy } = state.get();
      if (!film && !isBusy) show({ facing: facing === 'back' ? 'front' : 'back', zoom: 0, isReady: false });
    },

    /** Zooms by pinching. `isNew`: another finger has just touched the screen. */
    spread([one, other]: readonly Finger[], isNew: boolean): void {
      if (!one || !other) return;
      const distance = Math.hypot(one.pageX - other.pageX, one.pageY - other.pageY);
      if (isNew || !pinch.distance) pinch = { distance, zoom: state.get().zoom };
      else show({ zoom: Math.min(1, Math.max(0, pinch.zoom + (distance - pinch.distance) / ZOOM_WAY)) });
    },

    /** Called when the screen unmounts. A running video ends and is kept, because a call may have hidden the camera. */
    leave(): void {
      isClosed = true;
      clearInterval(ticking);
      finger.drop();
      if (film) stopFilm();
    },
  };
}
