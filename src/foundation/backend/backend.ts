/** The app's only backend client. All tables, procedures, files, functions and live channels go through it. */
type Client = typeof import('./client').client;

export { learnServerDate, serverNow } from './requests';
export { SESSION_KEY, sessionStorage } from './sessionStorage';
export { SUPABASE_KEY, SUPABASE_URL } from './settings';
export { liveAnswers, onUnauthorized } from './signals';

let loaded: typeof import('./client') | undefined;
const loadClient = () => {
  loaded ??= require('./client') as typeof import('./client');
  return loaded;
};

/**
 * Loads the client on first use. The first screen renders cached data, and the client would add a tenth to its size.
 */
export const supabase = new Proxy({} as Client, {
  get: (_, name) => Reflect.get(loadClient().client, name),
  set: (_, name, value) => Reflect.set(loadClient().client, name, value),
});

export const forgetSession = (): Promise<void> => loadClient().forgetSession();
