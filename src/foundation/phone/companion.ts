/**
 * The one way to the native companion module: calls, ringing, work on files, captions, notifications. Where the module, or
 * one of its operations, is missing or fails, each gives a fixed answer, so nobody needs to ask whether it is there.
 */
import { type Events, nativeModule, type Operations, type Subscription } from '../../../modules/ruzu-call';

export type { IncomingCallNotice, PhoneStatus, Subscription } from '../../../modules/ruzu-call';

type Name = keyof Operations;
type Called<K extends Name, R> = (...args: Parameters<Operations[K]>) => R;

const has = (name: Name) => typeof nativeModule?.[name] === 'function';

// Called on the module itself: native functions may need it.
const call = (name: Name, args: unknown[]): unknown =>
  (nativeModule as Record<string, (...args: unknown[]) => unknown>)[name]!(...args);

/** Nothing comes back, and a failure harms nobody. */
function tell<K extends Name>(name: K): Called<K, void> {
  return (...args) => {
    if (!has(name)) return;
    try {
      Promise.resolve(call(name, args)).catch(() => {});
    } catch {}
  };
}

function ask<K extends Name>(name: K, fallback: ReturnType<Operations[K]>): Operations[K] {
  return ((...args: unknown[]) => {
    if (!has(name)) return fallback;
    try {
      return call(name, args);
    } catch {
      return fallback;
    }
  }) as Operations[K];
}

function askWhether<K extends Name>(name: K): Called<K, boolean> {
  const answer = ask(name, false as ReturnType<Operations[K]>) as (...args: unknown[]) => unknown;
  return (...args) => Boolean(answer(...args));
}

/** The work's own failures reach the caller as they come. */
function request<K extends Name>(name: K, missing: () => Promise<unknown>): Operations[K] {
  return ((...args: unknown[]) => (has(name) ? call(name, args) : missing())) as Operations[K];
}

const notAvailable = () => Promise.reject(new Error('not available'));
const unsupported = () => Promise.reject(Object.assign(new Error('unsupported'), { code: 'E_UNSUPPORTED' }));

function event<E extends keyof Events>(name: E): (listener: Events[E]) => Subscription {
  return (listener) => nativeModule?.addListener?.(name, listener) ?? { remove() {} };
}

const pushCaps = ask('pushCaps', []);
const linkBandwidthKbps = ask('linkBandwidthKbps', 0);

export const RuzuCall = {
  /** Files can be locked, split and joined, and keys derived, beside the script. In the browser too. */
  available: nativeModule !== null,
  canCompressVideo: has('compressVideo'),
  canTrimVideo: has('trimVideo'),
  /** The module rings and keeps calls alive: only on the phone. Without it the app plays its own ring. */
  canRing: has('startRingtone'),

  setCallMode: tell('setCallMode'),
  startCallService: tell('startCallService'),
  stopCallService: tell('stopCallService'),
  pingCallService: tell('pingCallService'),
  stopRinging: tell('stopRinging'),
  startRingtone: tell('startRingtone'),
  stopRingtone: tell('stopRingtone'),
  testRing: tell('testRing'),
  setProximity: tell('setProximity'),
  setPictureInPicture: tell('setPictureInPicture'),
  isInPictureInPicture: ask('isInPictureInPicture', false),
  enterPictureInPicture: ask('enterPictureInPicture', false),
  setEchoSoftware: tell('setEchoSoftware'),
  getEchoSoftware: ask('getEchoSoftware', true),
  setBackgroundBlur: askWhether('setBackgroundBlur'),
  linkBandwidthKbps(): number {
    const estimate: unknown = linkBandwidthKbps();
    return typeof estimate === 'number' && estimate > 0 ? estimate : 0;
  },
  setFullScreenCalls: tell('setFullScreenCalls'),
  getFullScreenCalls: ask('getFullScreenCalls', true),
  canUseFullScreen: ask('canUseFullScreen', true),

  setE2EKeys: tell('setE2EKeys'),
  clearE2EKeys: tell('clearE2EKeys'),
  encryptFile: request('encryptFile', notAvailable),
  decryptFile: request('decryptFile', notAvailable),
  splitFile: request('splitFile', notAvailable),
  joinFiles: request('joinFiles', notAvailable),
  pbkdf2: request('pbkdf2', notAvailable),

  compressVideo: request('compressVideo', notAvailable),
  trimVideo: request('trimVideo', notAvailable),

  canTranscribe: askWhether('canTranscribe'),
  transcribe: request('transcribe', unsupported),
  canLiveCaption: askWhether('canLiveCaption'),
  startLiveCaptions: askWhether('startLiveCaptions'),
  pauseLiveCaptions: tell('pauseLiveCaptions'),
  stopLiveCaptions: tell('stopLiveCaptions'),
  translate: request('translate', unsupported),
  downloadTranslation: request('downloadTranslation', () => Promise.resolve(false)),
  setTranslatePrefs: tell('setTranslatePrefs'),

  setSeen: tell('setSeen'),
  setOpenChat: tell('setOpenChat'),
  clearChatNotifications: tell('clearChatNotifications'),
  setLockedChats: tell('setLockedChats'),
  setQuietHours: tell('setQuietHours'),
  pushCaps(): string[] {
    const names: unknown = pushCaps();
    return Array.isArray(names) ? names : [];
  },
  takePendingReplies: ask('takePendingReplies', '[]'),

  startLiveLocation: tell('startLiveLocation'),
  stopLiveLocation: tell('stopLiveLocation'),
  liveShares: ask('liveShares', []),

  phoneStatus: ask('phoneStatus', null),
  canDrawOverlays: ask('canDrawOverlays', true),
  isIgnoringBatteryOptimizations: ask('isIgnoringBatteryOptimizations', true),
  openNotificationSettings: tell('openNotificationSettings'),
  openFullScreenSettings: tell('openFullScreenSettings'),
  openBatterySettings: tell('openBatterySettings'),
  openOverlay: tell('openOverlay'),
  openAutostart: tell('openAutostart'),
  openOtherPermissions: tell('openOtherPermissions'),
  setSecure: tell('setSecure'),

  startSmsCode: askWhether('startSmsCode'),
  stopSmsCode: tell('stopSmsCode'),

  onIncomingCall: event('onIncomingCall'),
  onCallCancelled: event('onCallCancelled'),
  onHangUp: event('onHangUp'),
  onCallTick: event('onCallTick'),
  onCaption: event('onCaption'),
  onCaptionError: event('onCaptionError'),
  onBlurError: event('onBlurError'),
  onSmsCode: event('onSmsCode'),
};
