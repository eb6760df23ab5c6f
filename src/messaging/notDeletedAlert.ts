import { showAlert } from '@/foundation/alerts';
import { logFailure } from '@/foundation/errors';
import { appLanguage, stringsFor } from '@/i18n/engine';

/** Says that deleting a message for everyone failed and its text is back; the user may have deleted it in an earlier session. */
export async function tellNotDeleted(): Promise<void> {
  try {
    const t = stringsFor(await appLanguage());
    showAlert(t.deleteForEveryone, t.actionFailed);
  } catch (error) {
    logFailure('Telling that a message was not deleted', error);
  }
}
