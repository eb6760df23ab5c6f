/** Records a voice note, while the user holds the button or hands-free. Owns the microphone during that time. */

import { claimExternalAudio, stopVoice } from '@/bubbles/voice/player';
import { liveBars, toWave } from '@/bubbles/voice/waves';
import { showAlert } from '@/foundation/alerts';
import { hapticTick, hapticWarning } from '@/foundation/phone/haptics';
import { createStore } from '@/foundation/stores/store';
import { createHoldGesture, NOT_SLID, type Slid } from '@/foundation/ui/holdGesture';
import { ensurePermission, hasPermission } from '@/foundation/ui/permissions';
import type { Dictionary } from '@/i18n/en';
import { MEDIA_DEFAULTS, mediaLimits } from '@/media/limits';
import { files } from '@/platform/files';
import { recorder as microphone } from '@/platform/recorder';
import type { Recorder, Recording } from '@/platform/types';

/**
 * "hold": the finger is down. "locked": hands-free. "paused": can be resumed. "review": finished, and can be played
 * before it is sent.
 */
type VoiceMode = 'idle' | 'hold' | 'locked' | 'paused' | 'review';

export interface Clip {
  uri: string;
  ms: number;
  wave: string;
}

interface VoiceView {
  mode: VoiceMode;
  ms: number;
  /** The last levels, as bar heights from 0 to 9. */
  bars: readonly number[];
  slid: Slid;
  clip: Clip | null;
}

interface Owner {
  t: Dictionary;
  send: (clip: Clip) => void;
  /** Shows the others in the chat that the user is recording. */
  sayRecording: () => void;
  /** Makes the button record videos from now on. */
  switchToVideo: () => void;
}

const SHORTEST_MS = 800;
const TAP_MS = 400;
/** After sending, the record button takes the place of the send button, where a double tap would hit it. */
const SECOND_TAP_MS = 400;
const TICK_MS = 150;
const SAY_EVERY = 12;
const MOST_LEVELS = 1200;
const IDLE: VoiceView = { mode: 'idle', ms: 0, bars: liveBars([]), slid: NOT_SLID, clip: null };

/** Pauses other playback, which the microphone would record. */
const silenceOthers = () => claimExternalAudio(() => {});

/** Halves the levels of a long note and keeps the louder one of each pair. */
function thinned(levels: number[]): number[] {
  if (levels.length <= MOST_LEVELS) return levels;
  return levels.filter((_, i) => i % 2 === 0).map((level, i) => Math.max(level, levels[2 * i + 1] ?? level));
}

export type VoiceNote = ReturnType<typeof createVoiceNote>;

/** `owner` returns the current values. */
export function createVoiceNote(owner: () => Owner, recorder: Recorder = microphone) {
  const view = createStore(IDLE);
  /** The last touch was a tap, which discards what it recorded. */
  let hasSwitched = false;
  let sentAt = Number.NEGATIVE_INFINITY;
  let tape: Recording | null = null;
  let levels: number[] = [];
  let ticking: ReturnType<typeof setInterval> | undefined;
  let isStarting = false;
  let isClosed = false;
  /**
   * Whether another screen covers the chat or the app is in the background. Something else may need the microphone
   * then, or must not be recorded.
   */
  let isHidden = false;
  /** The clip that `listen` is preparing. The user can already send or delete it. */
  let prepared: Promise<Clip | null> | null = null;
  /** Resolves when the last recording has released the microphone. */
  let ending: Promise<unknown> = Promise.resolve();

  const mode = () => view.get().mode;
  const show = (changed: Partial<VoiceView>) => view.set((old) => ({ ...old, ...changed }));
  const maxMs = () => mediaLimits().voiceMaxMs;
  const tellLimit = () => showAlert('', owner().t.voiceLimitReached(Math.round(maxMs() / 60_000)));

  async function begin(): Promise<void> {
    if (isStarting || mode() !== 'idle') return;
    isStarting = true;
    let opened: Recording | undefined;
    try {
      if (!(await hasPermission('microphone'))) {
        // A tap only switches to videos and needs no permission, so this waits until the touch can't be a tap any more.
        await finger.untilHeld();
        if (hasSwitched) return;
        finger.drop();
        await ensurePermission('microphone', owner().t);
        return;
      }
      silenceOthers();
      await ending;
      opened = await recorder.open(MEDIA_DEFAULTS.voiceBitrate);
      if (isClosed || isHidden || hasSwitched) {
        await opened.drop();
        return;
      }
      opened.record();
      tape = opened;
    } catch {
      opened?.drop().catch(() => {});
      if (!isClosed) showAlert('', owner().t.actionFailed);
      return;
    } finally {
      isStarting = false;
    }
    hapticTick();
    levels = [];
    view.set({ ...IDLE, mode: finger.isDown() ? 'hold' : 'locked' });
    ticking = setInterval(tick, TICK_MS);
    owner().sayRecording();
  }

  function tick(): void {
    if (!tape?.isRecording()) return;
    const ms = tape.duration();
    levels = thinned([...levels, tape.level()]);
    show({ ms, bars: liveBars(levels) });
    if (ms >= maxMs()) {
      pause();
      hapticWarning();
      tellLimit();
    } else if (levels.length % SAY_EVERY === 0) owner().sayRecording();
  }

  /** Ends the recording. Gives null if it was too short or could not be saved. */
  async function finish(): Promise<Clip | null> {
    clearInterval(ticking);
    const done = tape;
    tape = null;
    if (!done) return null;
    const ms = done.duration();
    const isLong = ms >= SHORTEST_MS;
    const closing = isLong ? done.finish() : done.drop().then(() => null);
    ending = closing.catch(() => {});
    const uri = await closing.catch(() => null);
    if (uri) return { uri, ms, wave: toWave(levels) };
    hapticWarning();
    if (isLong) showAlert('', owner().t.actionFailed);
    return null;
  }

  function pause(): void {
    if (!tape || (mode() !== 'hold' && mode() !== 'locked')) return;
    try {
      tape.pause();
      show({ mode: 'paused', ms: tape.duration(), slid: NOT_SLID });
    } catch {
      // The recording continues.
    }
  }

  async function removeClip(made: Promise<Clip | null> | Clip | null): Promise<void> {
    const clip = await made;
    if (!clip) return;
    stopVoice(clip.uri);
    files.remove(clip.uri).catch(() => {});
  }

  /** Ends the recording and deletes it. */
  function drop(): void {
    removeClip(prepared ?? view.get().clip);
    prepared = null;
    view.set(IDLE);
    finger.drop();
    clearInterval(ticking);
    if (tape) ending = tape.drop().catch(() => {});
    tape = null;
  }

  function cancel(): void {
    drop();
    hapticWarning();
  }

  async function send(): Promise<void> {
    if (mode() === 'idle') return;
    sentAt = Date.now();
    const { clip } = view.get();
    view.set(IDLE);
    if (clip) stopVoice(clip.uri);
    const recorded = clip ?? prepared ?? finish();
    prepared = null;
    const done = await recorded;
    if (done) owner().send(done);
  }

  const lock = () => show({ mode: 'locked', slid: NOT_SLID });
  const finger = createHoldGesture({
    tapMs: TAP_MS,
    /** Switches to videos and discards what was recorded meanwhile. */
    onTap() {
      if (mode() !== 'hold' && mode() !== 'idle') return;
      hasSwitched = true;
      if (mode() === 'hold') cancel();
      owner().switchToVideo();
    },
    onLift: () => void (mode() === 'hold' && send()),
    // The recording continues hands-free, so that nothing is lost.
    onLetGo: () => void (mode() === 'hold' && lock()),
    sliding: {
      isOn: () => mode() === 'hold',
      onSlide: (slid) => show({ slid }),
      onCancel: cancel,
      onLock() {
        lock();
        hapticTick();
      },
    },
  });

  return {
    view,
    pause,
    cancel,
    send,

    /** Call this when the composer has sent something else. */
    noteSent(now: number): void {
      sentAt = now;
    },

    press(now: number): void {
      if (now - sentAt < SECOND_TAP_MS) return;
      finger.press(now);
      hasSwitched = false;
      begin();
    },
    slide: finger.slide,
    release: finger.release,
    letGo: finger.letGo,

    activate(): void {
      finger.drop();
      hasSwitched = false;
      begin();
    },

    setHidden(hidden: boolean): void {
      isHidden = hidden;
      if (hidden) pause();
    },

    goOn(): void {
      if (mode() !== 'paused' || !tape) return;
      if (tape.duration() >= maxMs()) tellLimit();
      else {
        silenceOthers();
        tape.record();
        show({ mode: 'locked' });
      }
    },

    /** Ends the recording, so that it can be played. Gives the clip if there is one. */
    async listen(): Promise<Clip | null> {
      if (mode() !== 'paused' || prepared) return null;
      const recorded = finish();
      prepared = recorded;
      const clip = await recorded;
      if (prepared !== recorded) return null;
      prepared = null;
      view.set(clip ? { ...IDLE, mode: 'review', clip } : IDLE);
      return clip;
    },

    /** Call this when the composer unmounts. It sends nothing. */
    close(): void {
      isClosed = true;
      drop();
    },
  };
}
