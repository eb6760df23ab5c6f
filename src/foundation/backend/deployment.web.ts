import type { Deployment } from './deployment';

/** The embedded backend serves the app itself, so it is where the page came from. */
export const deployment: Deployment = {
  backendUrl: window.location.origin,
  webAddress: window.location.host,
  // `npm start` builds as for a release too, so a real one has to say so.
  testCode: process.env.EXPO_PUBLIC_RELEASE === '1' ? '' : '123456',
};
