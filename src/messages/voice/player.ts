/**
 * Plays voice notes, one at a time, and owns what is known of each: whether it plays, how far it is and how long. A note
 * keeps its place while another one plays.
 */
import { type AudioPlayer, createAudioPlayer } from 'expo-audio';
import { endPlayer } from '@/foundation/phone/endPlayer';
import { createStore } from '@/foundation/stores/store';

export interface VoiceState {
  playing: boolean;
  /** Seconds; a duration of 0 is not known yet. */
  time: number;
  duration: number;
  /** Its file could not be played; the next play tries again. */
  isBroken?: boolean;
}

const IDLE: VoiceState = { playing: false, time: 0, duration: 0 };
export const MAX_VOICE_STATES = 100;

/** Ordered by their last change, the oldest first. */
const states = createStore<ReadonlyMap<string, VoiceState>>(new Map());

const stateOf = (id: string): VoiceState => states.get().get(id) ?? IDLE;

export const useVoiceState = (messageId: string): VoiceState => states.use((all) => all.get(messageId) ?? IDLE);

/** The note that the audio player holds. */
let loaded: { id: string; player: AudioPlayer; forget: () => void } | null = null;
/** Silences the other source of sound that plays now. */
let stopOther: (() => void) | null = null;

function change(id: string, fields: Partial<VoiceState>): void {
  const old = stateOf(id);
  const next = { ...old, ...fields };
  if (Object.entries(fields).every(([name, value]) => old[name as keyof VoiceState] === value)) return;
  states.set((all) => {
    const changed = new Map(all);
    changed.delete(id);
    changed.set(id, next);
    for (const oldest of changed.keys()) {
      if (changed.size <= MAX_VOICE_STATES || oldest === loaded?.id) break;
      changed.delete(oldest);
    }
    return changed;
  });
}

function unload(): void {
  const old = loaded;
  loaded = null;
  old?.forget();
}

/** Each note gets a player of its own: one that changes its file still reports on the old one for a while. */
function load(id: string, uri: string): AudioPlayer {
  const player = createAudioPlayer(uri, { updateInterval: 200 });
  const reports = player.addListener('playbackStatusUpdate', (status) => {
    if (loaded?.player !== player) return;
    if (status.didJustFinish) {
      unload();
      states.set((all) => new Map([...all].filter(([known]) => known !== id)));
    } else if (status.error) {
      // A player that has failed stays silent.
      unload();
      change(id, { playing: false, isBroken: true });
    } else if (status.isLoaded) {
      change(id, {
        playing: player.playing,
        time: status.currentTime || 0,
        duration: status.duration || stateOf(id).duration,
      });
    }
  });
  const forget = () => {
    reports.remove();
    try {
      endPlayer(player);
    } catch {
      // The system may have taken it away already.
    }
  };
  loaded = { id, player, forget };
  return player;
}

export function playVoice(messageId: string, uri: string, rate: number): void {
  stopOther?.();
  stopOther = null;
  let player = loaded?.id === messageId ? loaded.player : null;
  if (!player) {
    pauseCurrentVoice();
    unload();
    player = load(messageId, uri);
    const { time } = stateOf(messageId);
    if (time > 0) player.seekTo(time).catch(() => {});
  }
  player.setPlaybackRate(rate, 'high');
  player.play();
  change(messageId, { playing: true, isBroken: undefined });
}

export function pauseCurrentVoice(): void {
  if (!loaded) return;
  loaded.player.pause();
  change(loaded.id, { playing: false });
}

export function pauseVoice(messageId: string): void {
  if (isLoadedVoice(messageId)) pauseCurrentVoice();
}

/** A note that is not loaded starts from there when it is played. */
export function seekVoice(messageId: string, seconds: number): void {
  if (loaded?.id === messageId) loaded.player.seekTo(seconds).catch(() => {});
  change(messageId, { time: seconds });
}

export function setVoiceRate(rate: number): void {
  loaded?.player.setPlaybackRate(rate, 'high');
}

/** Its place stays known. */
export function stopVoice(messageId: string): void {
  if (!isLoadedVoice(messageId)) return;
  unload();
  change(messageId, { playing: false });
}

export const isLoadedVoice = (messageId: string): boolean => loaded?.id === messageId;

/** Called by any other source of sound before it plays; `stop` silences it when something else starts. */
export function claimExternalAudio(stop: () => void): void {
  pauseCurrentVoice();
  if (stopOther !== stop) stopOther?.();
  stopOther = stop;
}
