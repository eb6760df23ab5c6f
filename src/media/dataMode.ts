/** How much data media may use: the user's settings, and what they mean on the current network. */
import { onPrefsRestored, readPref, writePref } from '@/foundation/stores/prefs';
import { keyValue } from '@/platform/keyValue';
import { network } from '@/platform/network';

export type DataMode = 'saver' | 'balanced' | 'hd';
type Rule = 'always' | 'wifi' | 'never';
export interface AutoDownloadRules {
  photos: Rule;
  videos: Rule;
}

const RULES: Record<DataMode, AutoDownloadRules> = {
  saver: { photos: 'wifi', videos: 'never' },
  balanced: { photos: 'always', videos: 'wifi' },
  hd: { photos: 'always', videos: 'always' },
};

const isMode = (text: string): text is DataMode => Object.keys(RULES).includes(text);

export function dataMode(): DataMode {
  const mode = readPref('dataMode', '');
  if (isMode(mode)) return mode;
  // Older versions only had the saver mode, on or off.
  return readPref('dataSaver', '') === '1' ? 'saver' : 'balanced';
}

export const dataSaverOn = () => dataMode() === 'saver';

/** Also sets the download rules to those of the mode. */
export async function setDataMode(mode: DataMode): Promise<void> {
  if (mode !== 'saver' && readPref('dataSaver', '') === '1') writePref('callLowData', '0');
  writePref('dataMode', mode);
  writePref('dataSaver', mode === 'saver' ? '1' : '0');
  await setAutoDownload(RULES[mode]);
}

const STORED_RULES = 'ruzuvavi.autoDownload';
let rules = RULES.balanced;

async function readRules() {
  const text = await keyValue.getItem(STORED_RULES);
  rules = { ...rules, ...JSON.parse(text ?? '{}') };
}
readRules().catch(() => {});
onPrefsRestored.add('autoDownload', readRules);

export const getAutoDownload = (): AutoDownloadRules => rules;

export async function setAutoDownload(changes: Partial<AutoDownloadRules>): Promise<void> {
  rules = { ...rules, ...changes };
  await keyValue.setItem(STORED_RULES, JSON.stringify(rules)).catch(() => {});
}

/** The user's decisions for single files, kept while the app runs: requested files load automatically, cancelled ones don't. */
const chosen = new Map<string, boolean>();
export const markOpened = (path: string, isWanted = true): void => void chosen.set(path, isWanted);

/** Whether a file may download now without a tap. */
export function shouldAutoDownload(kind: string, path?: string | null): boolean {
  const choice = path && chosen.get(path);
  if (typeof choice === 'boolean') return choice;
  const rule = kind === 'image' ? rules.photos : rules.videos;
  return rule === 'always' || (rule === 'wifi' && isOnWifi());
}

const flagOf = (on: boolean) => (on ? '1' : '0');

export const uploadOnlyWifi = () => readPref('uploadWifiOnly', '') === '1';
export const setUploadOnlyWifi = (on: boolean) => writePref('uploadWifiOnly', flagOf(on));

/** Follows the data mode until the user changes this setting. */
export const noAutoplay = () => (readPref('noAutoplay', '') || flagOf(dataSaverOn())) === '1';
export const setNoAutoplay = (on: boolean) => writePref('noAutoplay', flagOf(on));

export const autoCallQuality = () => (readPref('autoCallQuality', '') || '1') === '1';
export const setAutoCallQuality = (on: boolean) => writePref('autoCallQuality', flagOf(on));

export const isOnWifi = network.isWifi;
export const networkKnown = network.isKnown;
/** Undefined until the system has reported the network's state. */
export const isConnected = () => (networkKnown() ? network.isOnline() : undefined);
/** Calls the listener on every change of the network. Returns the function that removes it. */
export const onNetworkKnown = (listener: () => void) => network.onNetwork(() => listener());
