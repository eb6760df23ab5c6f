import { setStringAsync } from 'expo-clipboard';
import { Share } from 'react-native';
import type { Dictionary } from '@/i18n/en';
import { showAlert } from '../alerts';

/** Hands a text to another app of the user's choice. Not every browser can; there it is copied. */
export async function shareText(message: string, t: Dictionary): Promise<void> {
  try {
    await Share.share({ message });
  } catch (error) {
    if ((error as Error).name === 'AbortError') return;
    await setStringAsync(message).then(
      () => showAlert('', t.copied),
      () => {},
    );
  }
}
