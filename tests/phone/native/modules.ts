/**
 * The native modules of React Native, of Expo and of the packages. All exist; what isn't listed here answers with a
 * promise of `undefined`.
 */
import { answering } from './answering';
import { cryptography } from './cryptography';
import { bytesOf, host, stored } from './host';
import { networkModules } from './network';
import { storageModules } from './storage';
import { ANIMATES_HERE, workletsModules } from './worklets';

type Module = Record<string, unknown>;

class EventEmitter {
  listeners = new Map<string, Set<(...data: unknown[]) => void>>();
  addListener(name: string, listener: (...data: unknown[]) => void) {
    // A set holds a listener once even if it is added twice, and then the first `remove` ends both
    // subscriptions.
    const all = this.listeners.get(name) ?? new Set();
    this.listeners.set(name, all.add(listener));
    // Keeps hold of this set, not of the name. After `removeAllListeners`, an old subscription
    // can't touch listeners that were added later.
    return { remove: () => void all.delete(listener) };
  }
  removeAllListeners(name: string) {
    this.listeners.delete(name);
  }
  emit(name: string, ...data: unknown[]) {
    // Goes through a copy, so listeners may add or remove others meanwhile without changing this
    // round. One that throws keeps the rest from being called.
    for (const listener of [...(this.listeners.get(name) ?? [])]) listener(...data);
  }
}
/**
 * Expo's modules are emitters themselves, which is how `noteNetworkChange` can send an event
 * through one.
 */
class NativeModule extends EventEmitter {}
class SharedObject extends EventEmitter {
  release() {}
}
class SharedRef extends SharedObject {}

/** What to call when a task of the script without a screen has ended. */
const tasks = new Map<number, () => void>();

/** As narrow as on the cheapest phones, and on others if the user has enlarged everything. */
const SCREEN = { width: 320, height: 640, scale: 2, fontScale: 1 };
const INSETS = { top: 24, left: 0, right: 0, bottom: 48 };
const constants = (values: object) => ({ getConstants: () => values });
/**
 * For methods that answer through a callback: `answer(false)` is a method that calls its first
 * argument with false at once and ignores a second callback for errors.
 */
const answer = (value: unknown) => (done: (value: unknown) => void) => done(value);

const SESSION = { type: 'offer', sdp: 'v=0\r\no=- 1 1 IN IP4 127.0.0.1\r\ns=-\r\nt=0 0\r\n' };
/**
 * Offers, answers and both descriptions get the same session, which has no media, and no
 * transceivers. So a call can go through its steps without any real connection.
 */
const describe = async () => ({ sdpInfo: SESSION, newTransceivers: [], transceiversInfo: [] });

const system: Record<string, Module> = {
  PlatformConstants: constants({ reactNativeVersion: { major: 0, minor: 85, patch: 3 }, Version: 28, Release: '9' }),
  DeviceInfo: constants({ Dimensions: { window: SCREEN, screen: SCREEN }, isEdgeToEdge: true }),
  SourceCode: constants({ scriptURL: 'assets://index.android.bundle' }),
  I18nManager: constants({ isRTL: false, doLeftAndRightSwapInRTL: true }),
  StatusBarManager: constants({ HEIGHT: INSETS.top }),
  RNCSafeAreaContext: constants({
    initialWindowMetrics: { insets: INSETS, frame: { x: 0, y: 0, width: SCREEN.width, height: SCREEN.height } },
  }),
  AppState: { ...constants({ initialAppState: 'active' }), getCurrentAppState: answer({ app_state: 'active' }) },
  Appearance: { getColorScheme: () => 'light' },
  AccessibilityInfo: {
    isReduceMotionEnabled: answer(false),
    isTouchExplorationEnabled: answer(false),
    isAccessibilityServiceEnabled: answer(false),
  },
  NativeMicrotasksCxx: {
    // A promise provides the microtask. Without the `catch`, an error in the callback would be an
    // unhandled rejection and not reach `host.fail`.
    queueMicrotask: (callback: () => void) => void Promise.resolve().then(callback).catch(host.fail),
  },
  NativeIdleCallbacksCxx: {
    // `setTimeout` passes the deadline on to the callback. The time left is 40 however long the
    // work takes, so work that watches it stops only when it has nothing more to do.
    requestIdleCallback: (callback: (deadline: object) => void) =>
      setTimeout(callback, 5, { didTimeout: false, timeRemaining: () => 40 }),
    cancelIdleCallback: (id: number) => clearTimeout(id),
  },
  QuickBase64: {
    base64ToArrayBuffer: (text: string) => bytesOf(stored(text, 'base64')).buffer,
    // The form for URLs has other signs and no padding: the bytes fb ff give `-_8` there, and
    // `+/8=` otherwise.
    base64FromArrayBuffer: (data: ArrayBuffer, isForUrls: boolean) =>
      stored(data).toString(isForUrls ? 'base64url' : 'base64'),
  },
  NativePerformanceCxx: { getSupportedPerformanceEntryTypes: () => [] },
  NotifeeApiModule: {
    getNotificationSettings: async () => ({ authorizationStatus: 1, android: { fullScreenIntent: 1 } }),
    getDisplayedNotifications: async () => [],
  },
  WebRTCModule: {
    keyProviderSetSharedKey: async () => ({ result: true }),
    peerConnectionCreateOffer: describe,
    peerConnectionCreateAnswer: describe,
    peerConnectionSetLocalDescription: describe,
    peerConnectionSetRemoteDescription: describe,
  },
  HeadlessJsTaskSupport: { notifyTaskFinished: (id: number) => tasks.get(id)?.() },
  NitroModules: {
    install() {
      // Each call makes a new object with its own state, so two hashes can run at once. A name
      // that `cryptography` lacks gives an object whose methods resolve to `undefined`.
      const createHybridObject = (name: string) => answering(cryptography[name]?.() ?? {});
      Object.assign(globalThis, { NitroModulesProxy: { hasHybridObject: () => true, createHybridObject } });
    },
  },
};

/**
 * Asks the host each time, so the state is that of the moment of the call.
 */
const networkState = () => ({
  type: host.isOnline() ? 'CELLULAR' : 'NONE',
  isConnected: host.isOnline(),
  isInternetReachable: host.isOnline(),
});

const expo: Record<string, Module> = {
  ExponentConstants: { manifest: JSON.stringify({ scheme: 'ruzuvavi' }), executionEnvironment: 'bare' },
  ExpoLocalization: {
    getLocales: () => [{ languageTag: 'en-CM', languageCode: 'en', regionCode: 'CM', textDirection: 'ltr' }],
    getCalendars: () => [{ calendar: 'gregory', uses24hourClock: true, firstWeekday: 2, timeZone: 'Africa/Douala' }],
  },
  ExpoContactsNext: {
    Contact: Object.assign(class {}, { getAllDetails: async () => [] }),
  },
  ExpoDevice: { manufacturer: 'Nokia', modelName: '2.4', osVersion: '9', totalMemory: 2e9, isDevice: true },
  ExpoApplication: { applicationId: 'app.ruzuvavi', nativeApplicationVersion: '1.0.0', nativeBuildVersion: '1' },
  ExpoLinking: { getLinkingURL: () => null },
  ExpoFontLoader: { getLoadedFonts: () => [] },
  ExpoNetwork: {
    getNetworkStateAsync: async () => networkState(),
  },
  ExpoSharing: { getSharedPayloads: () => [] },
  ExpoPushTokenManager: {
    // Asking for a push token fails, so the app has to cope without one.
    getDevicePushTokenAsync: async () => Promise.reject(new Error('MISSING_INSTANCEID_SERVICE')),
  },
  ExpoNotificationScheduler: {
    // Shows the text at once, whatever time or trigger the request names.
    scheduleNotificationAsync: async (_id: string, { body }: { body: string }) => host.notify(body),
  },
  ExpoNotificationPresenter: { getPresentedNotificationsAsync: async () => [] },
  ExpoNotificationsEmitter: { getLastNotificationResponse: () => null },
};

/** Modules of packages that the app doesn't have, but other packages look for. */
const ABSENT = new Set(['ExpoUpdates', 'EXDevLauncher', 'ExpoGo']);

/** Modules of React Native that the script calls into, by name. */
const callable = new Map<string, () => Record<string, (...args: unknown[]) => unknown>>();
/**
 * Works only after the app's script has registered the module; before that, the lookup throws. The
 * module is loaded through its function on every call.
 */
export const call = (name: string, method: string, ...args: unknown[]) => callable.get(name)!()[method]!(...args);

/** Runs a task without a screen, as the phone does for notifications. Resolves when the phone may end the script. */
export const runTask = (name: string, data: string): Promise<void> =>
  new Promise((resolve) => {
    // The size before adding is the new id: 0 for the first task, 1 for the second. Entries must
    // stay after a task ends, or a later one could get an id that is still in use. The entry comes
    // before the call, so a task that ends at once still finds it.
    tasks.set(tasks.size, resolve);
    call('AppRegistry', 'startHeadlessTask', tasks.size - 1, name, JSON.parse(data));
  });

/**
 * Kept outside `installModules` so that `noteNetworkChange` can reach the module. If the app has
 * never asked for it, the event goes nowhere.
 */
const expoLoaded = new Map<string, NativeModule>();
export const noteNetworkChange = () => expoLoaded.get('ExpoNetwork')?.emit('onNetworkStateChanged', networkState());

export function installModules(): void {
  // Later entries win: a network or worklets module replaces one of the same name in `system`.
  const known: Record<string, Module> = {
    ...system,
    ...networkModules((event, data) => call('RCTDeviceEventEmitter', 'emit', event, data)),
    ...workletsModules,
  };
  const loaded = new Map<string, object>();
  function moduleNamed(name: string) {
    if (ABSENT.has(name)) return null;
    // Every request for a name must get the same object, because modules keep state. A name that
    // isn't known starts out empty, and `answering` fills it as it is used.
    const found = loaded.get(name) ?? answering(known[name] ?? {});
    loaded.set(name, found);
    return found;
  }

  const expoKnown: Record<string, Module> = { ...expo, ...storageModules(SharedObject) } as Record<string, Module>;
  function expoModuleNamed(name: string) {
    if (ABSENT.has(name)) return null;
    // The known members go onto a real `NativeModule`, so `addListener` returns a subscription.
    // Left to `answering`, it would return a promise, which has no `remove`. Passing
    // `SharedObject` lets missing names with a capital letter become classes, which React Native's
    // modules don't get.
    const found = expoLoaded.get(name) ?? answering(Object.assign(new NativeModule(), expoKnown[name]), SharedObject);
    expoLoaded.set(name, found);
    return found;
  }
  // Makes a module when its name is first read, not in advance. Symbols, which the language itself
  // may ask for, give `undefined`.
  const byName = (find: (name: string) => object | null) =>
    new Proxy({}, { get: (_, name) => (typeof name === 'string' ? find(name) : undefined) });

  Object.assign(globalThis, {
    process: ANIMATES_HERE,
    RN$Bridgeless: true,
    RN$useAlwaysAvailableJSErrorHandling: true,
    RN$registerCallableModule: (name: string, load: () => Record<string, never>) => void callable.set(name, load),
    RN$handleException: host.fail,
    __turboModuleProxy: moduleNamed,
    nativeModuleProxy: byName(moduleNamed),
    __nativeComponentRegistry__hasComponent: () => true,
    expo: {
      EventEmitter,
      NativeModule,
      SharedObject,
      SharedRef,
      modules: byName(expoModuleNamed),
      getViewConfig: () => ({ validAttributes: {}, directEventTypes: {} }),
      uuidv4: () => host.crypto.randomUUID(),
    },
  });
}
