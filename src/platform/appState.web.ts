import type { AppPhase, AppState } from './types';

const listeners = new Set<(phase: AppPhase) => void>();
let phase: AppPhase = document.hidden ? 'background' : 'active';

function changed(next: AppPhase) {
  if (next === phase) return;
  phase = next;
  for (const listener of [...listeners]) listener(next);
}

document.addEventListener('visibilitychange', () => changed(document.hidden ? 'background' : 'active'));
// A page that is closed or reloaded while it shows may hear only of this.
window.addEventListener('pagehide', () => changed('background'));
window.addEventListener('pageshow', () => changed(document.hidden ? 'background' : 'active'));

export const appState: AppState = {
  appPhase: () => phase,
  onAppPhase(listener) {
    // Wrapped, so that the same function can be signed up twice and each stopped by itself.
    const own = (next: AppPhase) => listener(next);
    listeners.add(own);
    return () => listeners.delete(own);
  },
};
