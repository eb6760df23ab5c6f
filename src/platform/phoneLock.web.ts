import type { PhoneLock } from './types';

export const phoneLock: PhoneLock = {
  exists: false,
  canAsk: async () => false,
  hasBiometrics: async () => false,
  ask: async () => false,
  canGuard: () => false,
  keep: async () => {
    throw new Error('A browser has no lock to keep it behind');
  },
  read: async () => 'missing',
  remove: async () => {},
};
