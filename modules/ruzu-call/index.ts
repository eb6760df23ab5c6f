import { fileWork } from './fileWork';
import type { NativeModule } from './operations';
import { addListener } from './phone/events';
import { liveLocation } from './phone/liveLocation';
import { notices } from './phone/notices';
import { phoneSettings } from './phone/phoneSettings';
import { ringing } from './phone/ringing';
import { smsCode } from './phone/smsCode';
import { translation } from './phone/translation';
import { videoWork } from './phone/video';
import { secureWindow } from './phone/window';

export type * from './operations';

/**
 * One file for each group of operations. Each loads its packages when first used, so a broken one costs only its own. What is said
 * in voice messages is not written down: expo-speech-recognition takes only sound of 16 kHz, and crashes over files without any.
 */
export const nativeModule: NativeModule = {
  ...fileWork,
  ...ringing,
  ...notices,
  ...phoneSettings,
  ...videoWork,
  ...liveLocation,
  ...secureWindow,
  ...smsCode,
  ...translation,
  addListener,
};
