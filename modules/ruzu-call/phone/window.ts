import type { Operations } from '../operations';

const screenCapture = () => require('expo-screen-capture') as typeof import('expo-screen-capture');

export const secureWindow: Partial<Operations> = {
  setSecure(on) {
    const { allowScreenCaptureAsync, preventScreenCaptureAsync } = screenCapture();
    // The package counts a failed attempt as done, and would not try again.
    return on ? preventScreenCaptureAsync().catch(() => allowScreenCaptureAsync()) : allowScreenCaptureAsync();
  },
};
