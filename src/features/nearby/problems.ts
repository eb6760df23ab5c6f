import { showAlert } from '@/foundation/alerts';
import type { Dictionary } from '@/i18n/en';
import { nearbyProblem, OFF } from './nearbyService';
import type { Nearby } from './status';

/**
 * Some refusals mean that the user is no longer visible, which updates the status. `quiet`: shows no alert, because the
 * user didn't start the request.
 */
export function handleProblem(error: unknown, { note }: Pick<Nearby, 'note'>, t: Dictionary, quiet = false): void {
  const tell = (title: string, text: string) => !quiet && showAlert(title, text);
  switch (nearbyProblem(error)) {
    case 'disabled':
      note(OFF);
      break;
    case 'notVisible':
      note({ enabled: true, visibleUntil: null });
      break;
    case 'rate':
      tell(t.nearbyTitle, t.nearbyRateLimited);
      break;
    case 'notAllowed':
      tell(t.nearbyTitle, t.nearbyNotAllowed);
      break;
    case 'newAccount':
      tell(t.nearbyTitle, t.nearbyNewAccount);
      break;
    case 'other':
      tell('', t.actionFailed);
  }
}
