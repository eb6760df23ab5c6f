import { AppState as NativeState } from 'react-native';
import type { AppPhase, AppState } from './types';

// Before its first event the system may still report "unknown", which means that the app is being opened.
const phaseOf = (state: string | null): AppPhase => (state === 'background' || state === 'inactive' ? state : 'active');

export const appState: AppState = {
  appPhase: () => phaseOf(NativeState.currentState),
  onAppPhase(listener) {
    const subscription = NativeState.addEventListener('change', (state) => listener(phaseOf(state)));
    return () => subscription.remove();
  },
};
