import { showAlert } from '@/foundation/alerts';
import { logFailure } from '@/foundation/errors';
import { appLanguage, stringsFor } from '@/i18n/engine';
import { mbOf, type SendRefusal, tooBigText } from '@/media/limits';
import { appState } from '@/platform/appState';

/** Only while the app is in front: later nobody would know what it is about, and the message itself shows that it failed. */
export async function tellTooBig(refusal: SendRefusal, isVideo: boolean): Promise<void> {
  if (appState.appPhase() !== 'active') return;
  try {
    const t = stringsFor(await appLanguage());
    const wasShrunk = isVideo && refusal.why === 'fileTooBig';
    showAlert('', wasShrunk ? t.mediaVideoTooBig(mbOf(refusal.maxBytes)) : tooBigText(t, refusal));
  } catch (error) {
    logFailure('Telling that a file is too big', error);
  }
}
