import type { AppPhase, AppState } from './types';

const listeners = new Set<(phase: AppPhase) => void>();
let phase: AppPhase = document.hidden ? 'background' : 'active';

function changed(next: AppPhase) {
  if (next === phase) return;
  phase = next;
  for (const listener of [...listeners]) listener(next);
}

document.addEventListener('visibilitychange', () => changed(document.hidden ? 'background' : 'active'));
// When a visible page is closed or reloaded, this may be the only event that fires.
window.addEventListener('pagehide', () => changed('background'));
window.addEventListener('pageshow', () => changed(document.hidden ? 'background' : 'active'));

export const appState: AppState = {
  appPhase: () => phase,
  onAppPhase(listener) {
    // A wrapper per call lets the same function subscribe twice and each subscription end on its own.
    const own = (next: AppPhase) => listener(next);
    listeners.add(own);
    return () => listeners.delete(own);
  },
};
