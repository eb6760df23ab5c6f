import type { Deployment } from './deployment';

declare global {
  interface Window {
    __RUZUVAVI__?: Deployment['given'];
  }
}

/** The embedded backend serves the app itself, so it is where the page came from. */
export const deployment: Deployment = {
  given: window.__RUZUVAVI__ ?? {},
  backendUrl: window.location.origin,
  webAddress: window.location.host,
  isRelease: false,
};
