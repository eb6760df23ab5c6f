/**
 * The one way to the native companion module: calls, ringing, work on files, captions, notifications. Where the module, or
 * one of its operations, is missing or fails, each gives a fixed answer, so nobody needs to ask whether it is there.
 */
import { type Events, nativeModule, type Operations, type Subscription } from '../../../modules/ruzu-call';

export type { IncomingCallNotice, LongWork, PhoneStatus, Subscription } from '../../../modules/ruzu-call';

type Name = keyof Operations;
type Called<K extends Name, R> = (...args: Parameters<Operations[K]>) => R;

const has = (name: Name) => typeof nativeModule?.[name] === 'function';

// Called on the module itself: native functions may need it.
const call = (name: Name, args: unknown[]): unknown =>
  (nativeModule as Record<string, (...args: unknown[]) => unknown>)[name]!(...args);

/** Nothing comes back, and a failure harms nobody. */
function emit<K extends Name>(name: K): Called<K, void> {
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
  canFilterEcho: has('setEchoSoftware'),

  setCallMode: emit('setCallMode'),
  startCallService: emit('startCallService'),
  stopCallService: emit('stopCallService'),
  pingCallService: emit('pingCallService'),
  stopRinging: emit('stopRinging'),
  startRingtone: emit('startRingtone'),
  stopRingtone: emit('stopRingtone'),
  testRing: emit('testRing'),
  setProximity: emit('setProximity'),
  setPictureInPicture: emit('setPictureInPicture'),
  isInPictureInPicture: ask('isInPictureInPicture', false),
  enterPictureInPicture: ask('enterPictureInPicture', false),
  setEchoSoftware: emit('setEchoSoftware'),
  getEchoSoftware: ask('getEchoSoftware', true),
  setBackgroundBlur: askWhether('setBackgroundBlur'),
  linkBandwidthKbps(): number {
    const estimate: unknown = linkBandwidthKbps();
    return typeof estimate === 'number' && estimate > 0 ? estimate : 0;
  },
  setFullScreenCalls: emit('setFullScreenCalls'),
  getFullScreenCalls: ask('getFullScreenCalls', true),
  canUseFullScreen: ask('canUseFullScreen', true),

  setE2EKeys: emit('setE2EKeys'),
  clearE2EKeys: emit('clearE2EKeys'),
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
  pauseLiveCaptions: emit('pauseLiveCaptions'),
  stopLiveCaptions: emit('stopLiveCaptions'),
  canTranslate: has('translate'),
  translate: request('translate', unsupported),
  downloadTranslation: request('downloadTranslation', () => Promise.resolve(false)),
  setTranslatePrefs: emit('setTranslatePrefs'),

  setSeen: emit('setSeen'),
  setOpenChat: emit('setOpenChat'),
  clearChatNotifications: emit('clearChatNotifications'),
  setLockedChats: emit('setLockedChats'),
  setQuietHours: emit('setQuietHours'),
  pushCaps(): string[] {
    const names: unknown = pushCaps();
    return Array.isArray(names) ? names : [];
  },
  takePendingReplies: ask('takePendingReplies', '[]'),

  startLiveLocation: emit('startLiveLocation'),
  stopLiveLocation: emit('stopLiveLocation'),
  liveShares: ask('liveShares', []),

  phoneStatus: ask('phoneStatus', null),
  canDrawOverlays: ask('canDrawOverlays', true),
  isIgnoringBatteryOptimizations: ask('isIgnoringBatteryOptimizations', true),
  openNotificationSettings: emit('openNotificationSettings'),
  openFullScreenSettings: emit('openFullScreenSettings'),
  openBatterySettings: emit('openBatterySettings'),
  openOverlay: emit('openOverlay'),
  openAutostart: emit('openAutostart'),
  openOtherPermissions: emit('openOtherPermissions'),
  setSecure: emit('setSecure'),

  startSmsCode: askWhether('startSmsCode'),
  stopSmsCode: emit('stopSmsCode'),

  onIncomingCall: event('onIncomingCall'),
  onCallCancelled: event('onCallCancelled'),
  onHangUp: event('onHangUp'),
  onCallTick: event('onCallTick'),
  onCaption: event('onCaption'),
  onCaptionError: event('onCaptionError'),
  onBlurError: event('onBlurError'),
  onSmsCode: event('onSmsCode'),
};
