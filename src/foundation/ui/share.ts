import { setStringAsync } from 'expo-clipboard';
import { Share } from 'react-native';
import type { Dictionary } from '@/i18n/en';
import { showAlert } from '../alerts';

/** Shares a text with another app of the user's choice. Browsers that can't share copy the text instead. */
export async function shareText(message: string, t: Dictionary): Promise<void> {
  try {
    await Share.share({ message });
  } catch (error) {
    if ((error as Error).name === 'AbortError') return;
    await setStringAsync(message).then(
      () => showAlert(t.copied, `${t.copiedToShare}\n\n${message}`),
      () => {},
    );
  }
}

/** Copies a text to the clipboard, which a browser may refuse, and shows the result. */
export async function copyText(text: string, t: Dictionary): Promise<void> {
  const isCopied = await setStringAsync(text).catch(() => false);
  showAlert('', isCopied ? t.copied : t.actionFailed);
}
