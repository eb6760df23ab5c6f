/** Defaults that depend on where the app runs. The settings can override them. */
export interface Deployment {
  backendUrl: string;
  site: string;
  webAddress: string;
  /** What links to this app's screens begin with, for those that the web site doesn't show. */
  linkStart: string;
  testCode: string;
}

export const deployment: Deployment = {
  // A phone on the developer's cable reaches the computer by this name.
  backendUrl: 'http://localhost:8090',
  site: 'https://ruzuvavi.app',
  webAddress: 'web.ruzuvavi.app',
  linkStart: 'ruzuvavi://',
  // The bundler evaluates this condition, so release bundles do not contain the code.
  testCode: process.env.NODE_ENV === 'production' ? '' : '123456',
};
