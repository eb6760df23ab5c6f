/**
 * Built-in mini apps that show what partners can build. Each is a single HTML document that works offline and talks to
 * the app only through the bridge. They are in English in every app language.
 */
import { events } from './events';
import { food } from './food';
import { renderPage } from './frame';
import { taxi } from './taxi';
import { tontine } from './tontine';

/** Keys are the names after "builtin:" in a mini app's URL. */
export const BUILTIN = {
  taxi: renderPage(taxi),
  food: renderPage(food),
  tontine: renderPage(tontine),
  events: renderPage(events),
};
