import { clearSharedPayloads, getSharedPayloads } from 'expo-sharing';
import { appState } from './appState';
import type { ShareTarget } from './types';

// The library could also fetch the files, but it uses the other app's file names, which may lead out of the folder.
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
