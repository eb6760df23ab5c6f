/** The app's one client of the backend. All tables, procedures, files, functions and live channels go through it. */
type Client = typeof import('./client').client;

export { fetchWithLimit, learnServerDate, serverNow } from './requests';
export { SESSION_KEY, sessionStorage } from './sessionStorage';
export { SUPABASE_KEY, SUPABASE_URL } from './settings';
export { liveAnswers, onRefusal } from './signals';

let loaded: typeof import('./client') | undefined;
const made = () => {
  loaded ??= require('./client') as typeof import('./client');
  return loaded;
};

/** Made when it is first used: the first screen shows what the device holds, and the client is a tenth of what it would load. */
export const supabase = new Proxy({} as Client, {
  get: (_, name) => Reflect.get(made().client, name),
  set: (_, name, value) => Reflect.set(made().client, name, value),
});

export const forgetSession = (): Promise<void> => made().forgetSession();
