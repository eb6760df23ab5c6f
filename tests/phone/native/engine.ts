/**
 * The JavaScript engine of React Native 0.85. The script must not find anything here that a phone lacks, or the tests
 * would pass where phones fail.
 */
import { bytesOf, host, stored } from './host';

/**
 * Whatever isn't named here is deleted from the global object, `WebAssembly` for example. A name
 * that the script may use must be listed here or assigned in `installEngine`.
 */
const GLOBALS = new Set(
  `Array ArrayBuffer BigInt BigInt64Array BigUint64Array Boolean DataView Date Error AggregateError EvalError RangeError
  ReferenceError SyntaxError TypeError URIError Float32Array Float64Array Function Infinity Int16Array Int32Array Int8Array
  Intl JSON Map Math NaN Number Object Promise Proxy Reflect RegExp Set String Symbol Uint16Array Uint32Array Uint8Array
  Uint8ClampedArray WeakMap WeakRef WeakSet console decodeURI decodeURIComponent encodeURI encodeURIComponent escape eval
  globalThis isFinite isNaN parseFloat parseInt undefined unescape`.split(/\s+/),
);
const INTL = new Set(['Collator', 'DateTimeFormat', 'NumberFormat', 'getCanonicalLocales']);
/**
 * The shared parent of all typed array classes. It has no global name, so it is reached through
 * one of them.
 */
const TypedArray = Object.getPrototypeOf(Uint8Array);

function keepOnly(names: ReadonlySet<string>, object: object) {
  // Built-ins aren't enumerable, so a plain `for...in` would miss them. `Reflect.deleteProperty`
  // returns false for what can't be deleted, where `delete` would throw in strict mode.
  for (const name of Object.getOwnPropertyNames(object)) if (!names.has(name)) Reflect.deleteProperty(object, name);
}

function remove(object: object, ...names: string[]) {
  for (const name of names) Reflect.deleteProperty(object, name);
}

class TextEncoder {
  encode = (text = '') => bytesOf(text);
}

interface Task {
  work?: (isLate: boolean) => Task['work'] | undefined;
}
/** Runs React's work. Without it, React would work in microtasks, which leave no time for anything else. */
const scheduler = {
  unstable_ImmediatePriority: 1,
  unstable_UserBlockingPriority: 2,
  unstable_NormalPriority: 3,
  unstable_LowPriority: 4,
  unstable_IdlePriority: 5,
  // Ignores the priority: tasks run as timers, so timers and network events get their turn between
  // them. The returned task is the handle for cancelling.
  unstable_scheduleCallback(_priority: number, work: Task['work']) {
    const task: Task = { work };
    const run = () => {
      // A cancelled task has no work left, so its timer fires and does nothing.
      const next = task.work?.(false);
      // Work that returns a function isn't finished: the function becomes the next step and runs
      // in a new timer. Anything else ends the task.
      task.work = typeof next === 'function' ? next : undefined;
      if (task.work) host.setTimeout(run, 0);
    };
    host.setTimeout(run, 0);
    return task;
  },
  unstable_cancelCallback(task: Task) {
    task.work = undefined;
  },
  // React is never asked to pause, so it isn't interrupted within a step.
  unstable_shouldYield: () => false,
  unstable_requestPaint() {},
  unstable_now: () => Date.now(),
  unstable_getCurrentPriorityLevel: () => 3,
};

/**
 * Deleting must come before assigning, because `keepOnly` would also delete `setTimeout`,
 * `TextEncoder` and the others added below. The host must be set already, since `host.clearTimer`
 * is read right here.
 */
export function installEngine(): void {
  keepOnly(GLOBALS, globalThis);
  keepOnly(INTL, Intl);
  remove(Array.prototype, 'toSorted');
  remove(TypedArray.prototype, 'toReversed', 'toSorted', 'with');
  remove(
    ArrayBuffer.prototype,
    'maxByteLength',
    'resizable',
    'resize',
    'transfer',
    'transferToFixedLength',
    'detached',
  );
  remove(RegExp.prototype, 'unicodeSets');

  const start = Date.now();
  const later = (callback: () => void, ms: number) => host.setTimeout(callback, ms);
  Object.assign(globalThis, {
    HermesInternal: { hasPromise: () => true, getRuntimeProperties: () => ({}), useEngineQueue: () => true },
    TextEncoder,
    // Latin-1 makes one character of each byte, as `atob` and `btoa` require. So `btoa('é')` is
    // `6Q==`; with UTF-8 it would be `w6k=`.
    atob: (text: string) => stored(text, 'base64').toString('latin1'),
    btoa: (text: string) => stored(text, 'latin1').toString('base64'),

    // The host's timers take only a callback and a delay, so the closure carries the further
    // arguments.
    setTimeout: (callback: (...args: unknown[]) => void, ms = 0, ...args: unknown[]) =>
      host.setTimeout(() => callback(...args), ms),
    setInterval: (callback: (...args: unknown[]) => void, ms = 0, ...args: unknown[]) =>
      host.setInterval(() => callback(...args), ms),
    clearTimeout: host.clearTimer,
    clearInterval: host.clearTimer,
    // About 60 frames a second. The time counts from the same start as `nativePerformanceNow`, so
    // the two can be compared.
    requestAnimationFrame: (callback: (time: number) => void) => later(() => callback(Date.now() - start), 16),
    cancelAnimationFrame: host.clearTimer,
    nativePerformanceNow: () => Date.now() - start,
    nativeRuntimeScheduler: scheduler,
    nativeLoggingHook: (text: string, level: number) => host.log(text, level),
  });
}
