/**
 * Records a voice status. Owns the microphone and the recorded file until the status is posted or the screen closes.
 */

import { pauseCurrentVoice, stopVoice } from '@/bubbles/voice/player';
import { showAlert } from '@/foundation/alerts';
import { createStore } from '@/foundation/stores/store';
import { ensurePermission, hasPermission } from '@/foundation/ui/permissions';
import type { Dictionary } from '@/i18n/en';
import { MEDIA_DEFAULTS, mediaLimits } from '@/media/limits';
import { files } from '@/platform/files';
import { recorder as microphone } from '@/platform/recorder';
import type { Recorder, Recording } from '@/platform/types';

const POLL_MS = 200;
const SHORTEST_MS = 1000;
const LONGEST_MS = 60_000;

export interface Clip {
  uri: string;
  ms: number;
}

/** `ms` is the duration recorded so far. */
type VoiceView = { phase: 'idle' } | { phase: 'rec'; ms: number } | { phase: 'review'; clip: Clip };

const IDLE: VoiceView = { phase: 'idle' };

/** The backend can lower the limit but not raise it. */
export const longestClip = (): number => Math.min(LONGEST_MS, mediaLimits().statusVideoMaxMs);

interface Texts {
  t: Dictionary;
  tooShort: string;
}

/** `texts` returns the texts in the current language. */
export function createVoiceClip(texts: () => Texts, recorder: Recorder = microphone) {
  const view = createStore<VoiceView>(IDLE);
  let recording: Recording | null = null;
  let polling: ReturnType<typeof setInterval> | undefined;
  let isStarting = false;
  let isPosting = false;
  let isClosed = false;

  async function start(): Promise<void> {
    if (isStarting || view.get().phase !== 'idle') return;
    isStarting = true;
    let opened: Recording | undefined;
    try {
      if (!(await hasPermission('microphone'))) {
        await ensurePermission('microphone', texts().t);
        return;
      }
      pauseCurrentVoice();
      opened = await recorder.open(MEDIA_DEFAULTS.voiceBitrate);
      if (isClosed) return void (await opened.drop());
      opened.record();
      recording = opened;
      view.set({ phase: 'rec', ms: 0 });
      polling = setInterval(poll, POLL_MS);
    } catch {
      opened?.drop().catch(() => {});
      if (!isClosed) showAlert('', texts().t.actionFailed);
    } finally {
      isStarting = false;
    }
  }

  function poll(): void {
    if (!recording) return;
    const most = longestClip();
    const ms = Math.min(most, recording.duration());
    view.set({ phase: 'rec', ms });
    if (ms >= most) stop();
  }

  /** Both a tap and the time limit may call this. */
  async function stop(): Promise<void> {
    const done = recording;
    recording = null;
    clearInterval(polling);
    if (!done) return;
    const ms = done.duration();
    const isLong = ms >= SHORTEST_MS;
    const uri = await (isLong ? done.finish() : done.drop().then(() => null)).catch(() => null);
    if (isClosed) {
      if (uri) remove({ uri, ms });
      return;
    }
    view.set(uri ? { phase: 'review', clip: { uri, ms } } : IDLE);
    if (!uri) showAlert('', isLong ? texts().t.actionFailed : texts().tooShort);
  }

  const clipNow = (): Clip | null => {
    const now = view.get();
    return now.phase === 'review' ? now.clip : null;
  };
  function remove({ uri }: Clip): void {
    stopVoice(uri);
    files.remove(uri).catch(() => {});
  }

  return {
    view,
    start,
    stop,

    again(): void {
      const clip = clipNow();
      if (!clip || isPosting) return;
      remove(clip);
      view.set(IDLE);
    },

    /** Keeps the file until `send` has finished, even if the screen closes earlier. */
    async post(send: (clip: Clip) => Promise<unknown>): Promise<void> {
      const clip = clipNow();
      if (!clip || isPosting) return;
      isPosting = true;
      stopVoice(clip.uri);
      await send(clip);
      isPosting = false;
      if (isClosed) remove(clip);
    },

    close(): void {
      isClosed = true;
      clearInterval(polling);
      recording?.drop().catch(() => {});
      recording = null;
      const clip = clipNow();
      if (clip && !isPosting) remove(clip);
    },
  };
}
