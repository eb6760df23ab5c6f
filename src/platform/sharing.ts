import { Platform } from 'react-native';
import type { Sharing } from './types';

/** From this Android API level on, apps may add to the gallery without a permission. */
const NO_PERMISSION_SINCE_API = 30;

export const sharing: Sharing = {
  canShare: () => true,

  // Loads each library on first use.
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
    if (Number(Platform.Version) < NO_PERMISSION_SINCE_API && !(await requestPermissionsAsync(true)).granted)
      return 'refused';
    await Asset.create(uri);
    return 'saved';
  },
};
