import { Platform } from 'react-native';
import type { Sharing } from './types';

/** From this version of the system on, an app may add to the gallery without asking. */
const FREE_SINCE = 30;

export const sharing: Sharing = {
  canShare: () => true,

  // Both are loaded when somebody first needs them.
  async share(uri, { mime, title }) {
    const { shareAsync } = await import('expo-sharing');
    await shareAsync(uri, { mimeType: mime, dialogTitle: title });
  },

  async open(uri, { name, mime }) {
    const { shareAsync } = await import('expo-sharing');
    await shareAsync(uri, { mimeType: mime, dialogTitle: name });
  },

  async saveToGallery(uri) {
    const { Asset, requestPermissionsAsync } = await import('expo-media-library');
    if (Number(Platform.Version) < FREE_SINCE && !(await requestPermissionsAsync(true)).granted) return 'refused';
    await Asset.create(uri);
    return 'saved';
  },
};
