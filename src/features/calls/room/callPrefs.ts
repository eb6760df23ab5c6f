/** The user's settings for all calls. Read them for each use, because automatic data saving depends on the network. */
import { readPref, writePref } from '@/foundation/stores/prefs';
import { autoCallQuality, dataSaverOn, isOnWifi } from '@/media/dataMode';

const NAMES = {
  lowData: ['callLowData', '0'],
  noiseFilter: ['callNoiseFilter', '1'],
  backgroundBlur: ['callBackgroundBlur', '0'],
} as const;

type CallPref = keyof typeof NAMES;
export type CallPrefs = Record<CallPref, boolean>;

function isOn(kind: CallPref): boolean {
  const [name, fallback] = NAMES[kind];
  return readPref(name, fallback) === '1';
}

/** The user's own setting, without automatic data saving. */
export const callLowDataChosen = () => isOn('lowData');

export const callPrefs = (): CallPrefs => ({
  lowData: isOn('lowData') || (autoCallQuality() && dataSaverOn() && !isOnWifi()),
  noiseFilter: isOn('noiseFilter'),
  backgroundBlur: isOn('backgroundBlur'),
});

export const setCallPref = (kind: CallPref, on: boolean): void => writePref(NAMES[kind][0], on ? '1' : '0');
