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

/** Puts a text on the clipboard, which a browser may refuse, and says what came of it. */
export async function copyText(text: string, t: Dictionary): Promise<void> {
  const isCopied = await setStringAsync(text).catch(() => false);
  showAlert('', isCopied ? t.copied : t.actionFailed);
}
