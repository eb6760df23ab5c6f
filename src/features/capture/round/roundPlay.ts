/**
 * Decides which round video plays: the one that the user started, with sound, or else one visible video as a silent
 * preview. Previews stop while the app is in the background.
 */

import { claimExternalAudio } from '@/bubbles/voice/player';
import { createStore } from '@/foundation/stores/store';
import { appState } from '@/platform/appState';

/** Ids of the visible videos, in the order in which they appeared. */
const candidates = new Set<string>();
const preview = createStore<string | null>(null);
let active: { id: string; stop: () => void } | null = null;
let isWatching = false;

function choose(): void {
  if (active || appState.appPhase() !== 'active') preview.set(null);
  else preview.set((now) => (now && candidates.has(now) ? now : ([...candidates][0] ?? null)));
}

export function wantPreview(id: string, wants: boolean): void {
  if (!isWatching) appState.onAppPhase(choose);
  isWatching = true;
  if (wants) candidates.add(id);
  else candidates.delete(id);
  choose();
}

export const useIsPreview = (id: string): boolean => preview.use((now) => now === id);

/** Starts a video with sound and stops all other sounds in the app. `stop` is called when something else starts. */
export function startRound(id: string, stop: () => void): void {
  active?.stop();
  active = { id, stop };
  claimExternalAudio(stop);
  choose();
}

export function endRound(id: string): void {
  if (active?.id !== id) return;
  active = null;
  choose();
}
