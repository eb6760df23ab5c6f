import { showAlert } from '@/foundation/alerts';
import type { Dictionary } from '@/i18n/en';
import { nearbyProblem, OFF } from './nearbyService';
import type { Nearby } from './status';

/** What the backend refuses may mean that the person was hidden meanwhile. `quiet`: nobody asked for what failed. */
export function tellProblem(error: unknown, { note }: Pick<Nearby, 'note'>, t: Dictionary, quiet = false): void {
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
