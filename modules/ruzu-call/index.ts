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
 * Each group of operations has its own file and loads its packages on first use, so a broken package only affects its own
 * group. Voice messages aren't transcribed, because expo-speech-recognition only accepts 16 kHz audio and crashes on files
 * without audio.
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
