/** Loads the app's own scripts. The phone has all of them from the start. */
export const scripts = {
  /** Resolves when a feature's script can be imported. */
  ready: (): Promise<void> => Promise.resolve(),
  /** Whether the whole app is loaded. A browser renders its first screen before that. */
  isLoaded: (): boolean => true,
  /** Loads the rest of the app in a browser. Called once the first screen is rendered. */
  loadWhenIdle: (): void => {},
  /**
   * Runs `start` once the whole app is loaded, for work that the first screen does not need, such as requests.
   * Returns a function that cancels this, or calls the cleanup function that `start` returned.
   */
  whenLoaded: (start: () => unknown): (() => void) => {
    const stop = start();
    return () => typeof stop === 'function' && stop();
  },
  /** Checks for a newer build after a script failed to load. */
  lookForNewBuild: (): Promise<void> => Promise.resolve(),
};
