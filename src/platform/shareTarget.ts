import { clearSharedPayloads, getSharedPayloads } from 'expo-sharing';
import { appState } from './appState';
import { nameOf } from './paths';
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
  async lostMedia() {
    const { getPendingResultAsync } = await import('expo-image-picker');
    const result = await getPendingResultAsync();
    if (!result || !('assets' in result)) return [];
    return (result.assets ?? []).map(({ uri, fileName, mimeType, type }) => ({
      uri,
      name: fileName ?? nameOf(uri),
      mime: mimeType ?? (type === 'video' ? 'video/mp4' : 'image/jpeg'),
    }));
  },
};
