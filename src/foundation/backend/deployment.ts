/** What holds at the place where the app runs, unless its settings say otherwise. */
export interface Deployment {
  backendUrl: string;
  webAddress: string;
  testCode: string;
}

export const deployment: Deployment = {
  // A phone on the developer's cable reaches the machine under this name.
  backendUrl: 'http://localhost:8090',
  webAddress: 'web.ruzuvavi.app',
  // Decided by the bundler, so that the code is nowhere in a release.
  testCode: process.env.NODE_ENV === 'production' ? '' : '123456',
};
