import { showAlert } from '@/foundation/alerts';
import { logFailure } from '@/foundation/errors';
import { appLanguage, stringsFor } from '@/i18n/engine';

/**
 * Tells the user that a message could not be deleted for everyone and is visible again. They may have deleted it in an
 * earlier session.
 */
export async function showNotDeletedAlert(): Promise<void> {
  try {
    const t = stringsFor(await appLanguage());
    showAlert(t.deleteForEveryone, t.actionFailed);
  } catch (error) {
    logFailure('Telling that a message was not deleted', error);
  }
}
