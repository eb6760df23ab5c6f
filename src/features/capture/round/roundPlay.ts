/**
 * Which round video moves: one plays with sound, or else one that is on the screen plays silently for a look. Never both, and
 * none for a look while the app is away.
 */
import { createStore } from '@/foundation/stores/store';
import { claimExternalAudio } from '@/messages/voice/player';
import { appState } from '@/platform/appState';

/** In the order in which they came. */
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

/** It plays with sound from now on; whatever else sounds in the app falls silent. `stop` is called when something else starts. */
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
