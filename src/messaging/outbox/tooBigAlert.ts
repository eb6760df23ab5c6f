import { showAlert } from '@/foundation/alerts';
import { logFailure } from '@/foundation/errors';
import { appLanguage, stringsFor } from '@/i18n/engine';
import { mbOf, type SendRefusal, tooBigText } from '@/media/limits';
import { appState } from '@/platform/appState';

/**
 * Tells the user that a file is too big, but only while the app is in front. Later the alert would be confusing, and
 * the message itself shows that it failed.
 */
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
