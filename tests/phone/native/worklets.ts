/**
 * The native side of the animation packages, which would run the animations in a second engine. One package then does
 * it in this engine, as in its own tests, and the other's functions do nothing.
 */
import { answering } from './answering';

export const workletsModules = {
  WorkletsModule: {
    installTurboModule() {
      Object.assign(globalThis, { __workletsModuleProxy: answering({}), _getAnimationTimestamp: Date.now });
      return true;
    },
  },
};
export const ANIMATES_HERE = { env: { JEST_WORKER_ID: '1' } };
