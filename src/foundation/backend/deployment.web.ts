import type { Deployment } from './deployment';

/** The embedded backend also serves the app, so both have the same address. */
export const deployment: Deployment = {
  backendUrl: window.location.origin,
  site: window.location.origin,
  webAddress: window.location.host,
  // No browser opens the scheme of an app that isn't installed.
  linkStart: `${window.location.origin}/`,
  // `npm start` makes a production build too, so a real release has to set this variable.
  testCode: process.env.EXPO_PUBLIC_RELEASE === '1' ? '' : '123456',
};
