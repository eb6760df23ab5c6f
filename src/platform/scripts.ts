/** The app's own scripts. A phone has them all at hand. */
export const scripts = {
  /** Before a feature's script is asked for. */
  ready: (): Promise<void> => Promise.resolve(),
  /** After one could not be loaded. */
  lookForNewBuild: (): Promise<void> => Promise.resolve(),
};
