/**
 * The mini apps that ship with the app: samples of what partners' pages can do. Each is one text with everything inside, needs no
 * network and talks to the app only through the bridge. They are in English whatever the app's language.
 */
import { events } from './events';
import { food } from './food';
import { pageOf } from './frame';
import { taxi } from './taxi';
import { tontine } from './tontine';

/** By the name after "builtin:" in the address of a mini app. */
export const BUILT_IN = {
  taxi: pageOf(taxi),
  food: pageOf(food),
  tontine: pageOf(tontine),
  events: pageOf(events),
};
