import { showAlert } from '@/foundation/alerts';
import { logFailure } from '@/foundation/errors';
import { appLanguage, stringsFor } from '@/i18n/engine';

/** For a message that was deleted for everyone earlier, perhaps in another run of the app: its text is there again. */
export async function tellNotDeleted(): Promise<void> {
  try {
    const t = stringsFor(await appLanguage());
    showAlert(t.deleteForEveryone, t.actionFailed);
  } catch (error) {
    logFailure('Telling that a message was not deleted', error);
  }
}
