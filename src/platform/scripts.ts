/** The app's own scripts. A phone has them all at hand. */
export const scripts = {
  /** Resolves when a feature's script can be imported. */
  ready: (): Promise<void> => Promise.resolve(),
  /** Whether the whole app is loaded; a browser draws its first screen before that. */
  isRead: (): boolean => true,
  /** Called when the first screen is drawn, so that a browser loads the rest. */
  readWhenIdle: (): void => {},
  /**
   * Runs `start` once the whole app is loaded: for whatever the first screen can do without, such as requests. Returns a function
   * that cancels it, or calls what `start` returned.
   */
  whenRead: (start: () => unknown): (() => void) => {
    const stop = start();
    return () => typeof stop === 'function' && stop();
  },
  /** Checks for a newer build after a script failed to load. */
  lookForNewBuild: (): Promise<void> => Promise.resolve(),
};
