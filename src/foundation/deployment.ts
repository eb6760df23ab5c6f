/** What the place where the app runs says about its settings. */
export interface Deployment {
  /** Given by the server that serves the app, so that one bundle works on any address; these win over all else. */
  given: { url?: string; key?: string; testCode?: string };
  /** Where the backend is when nobody said so. */
  backendUrl: string;
  webAddress: string;
  isRelease: boolean;
}

export const deployment: Deployment = {
  given: {},
  // A phone on the developer's cable reaches the machine under this name.
  backendUrl: 'http://localhost:8090',
  webAddress: 'web.ruzuvavi.app',
  isRelease: process.env.NODE_ENV === 'production',
};
