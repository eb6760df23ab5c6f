/**
 * Access to the native companion module: calls, ringing, file processing, captions and notifications. If the module
 * or one of its operations is missing, the call returns a fixed fallback, so callers need not check.
 */
import { type Events, nativeModule, type Operations, type Subscription } from '../../../modules/ruzu-call';

export type { IncomingCallNotice, LongWork, PhoneStatus, Subscription } from '../../../modules/ruzu-call';

type Name = keyof Operations;
type Called<K extends Name, R> = (...args: Parameters<Operations[K]>) => R;

const has = (name: Name) => typeof nativeModule?.[name] === 'function';

// Called as a method, because native functions may need the module as `this`.
const call = (name: Name, args: unknown[]): unknown =>
  (nativeModule as Record<string, (...args: unknown[]) => unknown>)[name]!(...args);

/** A call without a result, whose errors are ignored. */
function fireAndForget<K extends Name>(name: K): Called<K, void> {
  return (...args) => {
    if (!has(name)) return;
    try {
      Promise.resolve(call(name, args)).catch(() => {});
    } catch {}
  };
}

function callOrFallback<K extends Name>(name: K, fallback: ReturnType<Operations[K]>): Operations[K] {
  return ((...args: unknown[]) => {
    if (!has(name)) return fallback;
    try {
      return call(name, args);
    } catch {
      return fallback;
    }
  }) as Operations[K];
}

function callOrFalse<K extends Name>(name: K): Called<K, boolean> {
  const answer = callOrFallback(name, false as ReturnType<Operations[K]>) as (...args: unknown[]) => unknown;
  return (...args) => Boolean(answer(...args));
}

/** Errors of the operation itself reach the caller unchanged. */
function callOrReject<K extends Name>(name: K, missing: () => Promise<unknown>): Operations[K] {
  return ((...args: unknown[]) => (has(name) ? call(name, args) : missing())) as Operations[K];
}

const notAvailable = () => Promise.reject(new Error('not available'));
const unsupported = () => Promise.reject(Object.assign(new Error('unsupported'), { code: 'E_UNSUPPORTED' }));

function event<E extends keyof Events>(name: E): (listener: Events[E]) => Subscription {
  return (listener) => nativeModule?.addListener?.(name, listener) ?? { remove() {} };
}

const pushCaps = callOrFallback('pushCaps', []);
const linkBandwidthKbps = callOrFallback('linkBandwidthKbps', 0);

export const RuzuCall = {
  /**
   * Whether files can be encrypted, split and joined, and keys derived, outside the script's thread.
   * Browsers can do this too.
   */
  available: nativeModule !== null,
  canCompressVideo: has('compressVideo'),
  canTrimVideo: has('trimVideo'),
  /**
   * Whether the module rings and keeps calls alive, which only phones can. Without it the app plays its own ringtone.
   */
  canRing: has('startRingtone'),
  canFilterEcho: has('setEchoSoftware'),

  setCallMode: fireAndForget('setCallMode'),
  startCallService: fireAndForget('startCallService'),
  stopCallService: fireAndForget('stopCallService'),
  pingCallService: fireAndForget('pingCallService'),
  stopRinging: fireAndForget('stopRinging'),
  startRingtone: fireAndForget('startRingtone'),
  stopRingtone: fireAndForget('stopRingtone'),
  testRing: fireAndForget('testRing'),
  setProximity: fireAndForget('setProximity'),
  hasPictureInPicture: callOrFallback('hasPictureInPicture', Promise.resolve(false)),
  setPictureInPicture: fireAndForget('setPictureInPicture'),
  isInPictureInPicture: callOrFallback('isInPictureInPicture', false),
  enterPictureInPicture: callOrFallback('enterPictureInPicture', false),
  setEchoSoftware: fireAndForget('setEchoSoftware'),
  getEchoSoftware: callOrFallback('getEchoSoftware', true),
  setBackgroundBlur: callOrFalse('setBackgroundBlur'),
  linkBandwidthKbps(): number {
    const estimate: unknown = linkBandwidthKbps();
    return typeof estimate === 'number' && estimate > 0 ? estimate : 0;
  },
  setFullScreenCalls: fireAndForget('setFullScreenCalls'),
  getFullScreenCalls: callOrFallback('getFullScreenCalls', true),
  canUseFullScreen: callOrFallback('canUseFullScreen', true),

  setE2EKeys: fireAndForget('setE2EKeys'),
  clearE2EKeys: fireAndForget('clearE2EKeys'),
  encryptFile: callOrReject('encryptFile', notAvailable),
  decryptFile: callOrReject('decryptFile', notAvailable),
  splitFile: callOrReject('splitFile', notAvailable),
  joinFiles: callOrReject('joinFiles', notAvailable),
  pbkdf2: callOrReject('pbkdf2', notAvailable),

  compressVideo: callOrReject('compressVideo', notAvailable),
  trimVideo: callOrReject('trimVideo', notAvailable),

  canTranscribe: callOrFalse('canTranscribe'),
  transcribe: callOrReject('transcribe', unsupported),
  canLiveCaption: callOrFalse('canLiveCaption'),
  startLiveCaptions: callOrFalse('startLiveCaptions'),
  pauseLiveCaptions: fireAndForget('pauseLiveCaptions'),
  stopLiveCaptions: fireAndForget('stopLiveCaptions'),
  canTranslate: has('translate'),
  translate: callOrReject('translate', unsupported),
  downloadTranslation: callOrReject('downloadTranslation', () => Promise.resolve(false)),
  setTranslatePrefs: fireAndForget('setTranslatePrefs'),

  setSeen: fireAndForget('setSeen'),
  setOpenChat: fireAndForget('setOpenChat'),
  clearChatNotifications: fireAndForget('clearChatNotifications'),
  setLockedChats: fireAndForget('setLockedChats'),
  setQuietHours: fireAndForget('setQuietHours'),
  pushCaps(): string[] {
    const names: unknown = pushCaps();
    return Array.isArray(names) ? names : [];
  },
  takePendingReplies: callOrFallback('takePendingReplies', '[]'),

  startLiveLocation: fireAndForget('startLiveLocation'),
  stopLiveLocation: fireAndForget('stopLiveLocation'),
  liveShares: callOrFallback('liveShares', []),

  phoneStatus: callOrFallback('phoneStatus', null),
  canDrawOverlays: callOrFallback('canDrawOverlays', true),
  isIgnoringBatteryOptimizations: callOrFallback('isIgnoringBatteryOptimizations', true),
  openNotificationSettings: fireAndForget('openNotificationSettings'),
  openFullScreenSettings: fireAndForget('openFullScreenSettings'),
  openBatterySettings: fireAndForget('openBatterySettings'),
  openOverlay: fireAndForget('openOverlay'),
  openAutostart: fireAndForget('openAutostart'),
  openOtherPermissions: fireAndForget('openOtherPermissions'),
  setSecure: fireAndForget('setSecure'),

  startSmsCode: callOrFalse('startSmsCode'),
  stopSmsCode: fireAndForget('stopSmsCode'),

  onIncomingCall: event('onIncomingCall'),
  onCallCancelled: event('onCallCancelled'),
  onHangUp: event('onHangUp'),
  onCallTick: event('onCallTick'),
  onCaption: event('onCaption'),
  onCaptionError: event('onCaptionError'),
  onBlurError: event('onBlurError'),
  onSmsCode: event('onSmsCode'),
};
