import { clearSharedPayloads, getSharedPayloads } from 'expo-sharing';
import { appState } from './appState';
import type { ShareTarget } from './types';

// The library can also fetch the files. It would store each under the name that the other app gives, wherever that leads.
export const shareTarget: ShareTarget = {
  onShare(listener) {
    const look = () => {
      const shared = getSharedPayloads();
      if (!shared.length) return;
      clearSharedPayloads();
      listener(shared.map(({ value, mimeType = '' }) => ({ value, mime: mimeType })));
    };
    look();
    return appState.onAppPhase((phase) => {
      if (phase === 'active') look();
    });
  },
};
