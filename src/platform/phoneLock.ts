import {
  authenticateAsync,
  getEnrolledLevelAsync,
  hasHardwareAsync,
  isEnrolledAsync,
  SecurityLevel,
} from 'expo-local-authentication';
import {
  canUseBiometricAuthentication,
  deleteItemAsync,
  getItemAsync,
  type SecureStoreOptions,
  setItemAsync,
} from 'expo-secure-store';
import { encodeName } from './secureItems';
import type { PhoneLock } from './types';

// These secrets need their own keychain service: the phone destroys a whole service when the fingerprints change.
const guarded = (prompt?: string): SecureStoreOptions => ({
  keychainService: 'ruzuvavi.guarded',
  requireAuthentication: true,
  authenticationPrompt: prompt,
});

export const phoneLock: PhoneLock = {
  exists: true,
  async canAsk() {
    try {
      return (await hasHardwareAsync()) && (await getEnrolledLevelAsync()) !== SecurityLevel.NONE;
    } catch {
      return false;
    }
  },
  async hasBiometrics() {
    try {
      return (await hasHardwareAsync()) && (await isEnrolledAsync());
    } catch {
      return false;
    }
  },
  async ask(promptMessage, cancelLabel) {
    try {
      return (await authenticateAsync({ promptMessage, cancelLabel })).success;
    } catch {
      return false;
    }
  },
  canGuard() {
    try {
      return canUseBiometricAuthentication();
    } catch {
      return false;
    }
  },
  keep: (name, secret, prompt) => setItemAsync(encodeName(name), secret, guarded(prompt)),
  async read(name, prompt) {
    try {
      const secret = await getItemAsync(encodeName(name), guarded(prompt));
      return secret === null ? 'missing' : { secret };
    } catch (error) {
      // The store reports a refusal only in the error's message.
      if (/cancell?ed|could not authenticate/i.test(String(error))) return 'refused';
      throw error;
    }
  },
  remove: (name) => deleteItemAsync(encodeName(name), guarded()),
};
