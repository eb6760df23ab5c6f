/** Runs the app's Android script as a phone does: without a browser, with a real backend. */
import nodeCrypto from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { createContext, runInContext, Script } from 'node:vm';
import { build } from 'esbuild';
import { WebSocket } from 'ws';
import { root } from '../../backend/root.ts';
import type * as Native from './native';
import type { Disk, Host } from './native/host';

/** The address in the script, which the tests lead to their own backend. */
const BUILT_FOR = 'http://localhost:8090';
/** Packages ask React Native for something that no longer exists. */
const KNOWN = /'getViewManagerConfig\(/;
/**
 * How long a step may wait before it fails: a minute, or the milliseconds in PATIENCE, for
 * instance for a slow machine.
 */
const PATIENCE_MS = Number(process.env.PATIENCE ?? 60_000);

const folder = join(root, 'dist/android/_expo/static/js/android');
/**
 * Takes the script named in PHONE_SCRIPT, or else the first one in the folder of the Android
 * build, which must then exist.
 */
const file = process.env.PHONE_SCRIPT ?? join(folder, readdirSync(folder).find((name) => name.endsWith('.js'))!);
export const scriptFile = file;
/**
 * Compiled once for all phones. Each phone runs it in a context of its own.
 */
const appScript = new Script(readFileSync(file, 'utf8'), { filename: file });

/**
 * The native side is bundled once, as the text of a function, and each phone evaluates that text
 * anew. So its modules, and the state in them, are never shared between phones. The line break
 * before `return` keeps it out of a comment that may end the bundle.
 */
const nativeScript = build({
  entryPoints: [join(root, 'tests/phone/native/index.ts')],
  bundle: true,
  write: false,
  format: 'cjs',
  target: 'node20',
}).then(({ outputFiles }) => `(module) => { ${outputFiles[0]!.text}\nreturn module.exports; }`);

/**
 * Whoever wants to restart a phone with its data keeps this object and passes it to `startPhone`
 * again.
 */
export const newDisk = (): Disk => ({ files: new Map(), folders: new Set(), values: new Map(), secrets: new Map() });

export interface Phone {
  native: typeof Native;
  /** What the app wrote to the log as an error, and what nothing caught. */
  errors: string[];
  requests: string[];
  /** The texts of the notifications that the app has shown. */
  notices: string[];
  /** Opens another app. */
  leaveApp(): void;
  setOnline(isOnline: boolean): void;
  openApp(): void;
  /** Shortens all waits from now on. */
  hurry(times: number): void;
  /** New sockets never answer. */
  ignoreSockets(): void;
  shows(text: string | RegExp): Promise<void>;
  tap(name: string | RegExp): Promise<void>;
  type(name: string, text: string): Promise<void>;
  /** Ends the script, as Android does whenever it likes. */
  kill(): void;
}

/**
 * Looks again every 20 ms until the result is truthy, so 0, false and an empty text mean "not
 * yet". An error from `look` isn't retried but ends the wait at once.
 */
export async function until<T>(what: string, look: () => T | Promise<T>): Promise<NonNullable<T>> {
  for (const start = Date.now(); Date.now() - start < PATIENCE_MS; ) {
    const found = await look();
    if (found) return found;
    await new Promise((resolve) => setTimeout(resolve, 20));
  }
  throw new Error(`In vain waited for: ${what}`);
}

const running = new Set<Phone>();
/**
 * `kill` removes the phone from the set during the loop, which a Set allows.
 */
export function killAll(): void {
  for (const phone of running) phone.kill();
}

/** Starts the script without a screen. */
export async function startPhone(backend: string, disk = newDisk(), { isOnline = true } = {}): Promise<Phone> {
  const errors: string[] = [];
  const requests: string[] = [];
  const notices: string[] = [];
  // The script knows its timers by number, so the real ones are kept here, for `clearTimer` and
  // for `kill`.
  const timers = new Map<number, NodeJS.Timeout>();
  const sockets = new Set<WebSocket>();
  let isRunning = true;
  let haste = 1;
  let isDeaf = false;

  const note = (error: string) => {
    if (!KNOWN.test(error)) errors.push(error);
  };
  const keep = (timer: NodeJS.Timeout) => {
    timers.set(Number(timer), timer);
    return Number(timer);
  };
  // Wraps every callback into the script. After `kill` it does nothing, and an error that it
  // throws lands in `errors` instead of ending the test process.
  const guarded = (work: () => void) => () => {
    if (!isRunning) return;
    try {
      work();
    } catch (error) {
      host.fail(error);
    }
  };
  const host: Host = {
    disk,
    isOnline: () => isOnline,
    crypto: nodeCrypto,
    Buffer,
    async fetch(url, init) {
      requests.push(`${init?.method} ${url}`);
      // Only the address is exchanged; the script keeps asking for the one it was built with.
      return fetch(String(url).replace(BUILT_FOR, backend), init);
    },
    connect(url, on) {
      if (!isOnline || !isRunning) {
        // Without a network a socket closes after 100 ms with 1006, the code for a connection that
        // broke without a farewell. The delay lets the caller receive its socket first.
        const timer = host.setTimeout(() => on.closed(1006), 100);
        return { send() {}, close: () => host.clearTimer(timer) };
      }
      // Neither opens, fails nor closes, so only the app's own time limit can end the wait.
      if (isDeaf) return { send() {}, close() {} };
      // Cutting off "http" leaves "://localhost:8090", which also matches the address of a socket,
      // so "ws" at its start stays as it is.
      const socket = new WebSocket(url.replace(BUILT_FOR.slice(4), backend.slice(4)));
      sockets.add(socket);
      socket.on('open', guarded(on.open));
      socket.on('message', (data, isBinary) => guarded(() => on.message(data as Buffer, isBinary))());
      socket.on('close', (code) => guarded(() => on.closed(code))());
      // Without a listener the error would be thrown in the test process. The script needs no word
      // of it, because a close event follows.
      socket.on('error', () => {});
      return { send: (data) => socket.send(data), close: () => socket.close() };
    },
    // The divisor is read when a timer starts, so `hurry(10)` makes a new wait of 3000 ms last 300
    // ms and leaves earlier ones alone.
    setTimeout: (callback, ms) => (isRunning ? keep(setTimeout(guarded(callback), ms / haste)) : 0),
    setInterval: (callback, ms) => (isRunning ? keep(setInterval(guarded(callback), ms / haste)) : 0),
    clearTimer(id) {
      // Serves both kinds of timers, which Node allows. An unknown number does nothing.
      clearTimeout(timers.get(id!));
      timers.delete(id!);
    },
    notify: (text) => void notices.push(text),
    log(text, level) {
      if (level > 1) note(text);
    },
    fail: (error) => note(String((error as Error)?.stack ?? error)),
  };

  const context = createContext();
  const native = (runInContext(await nativeScript, context) as (module: object) => typeof Native)({ exports: {} });
  // Order matters: the native side gets its host before the app's script runs in the same context,
  // so the script finds it from its first line on.
  native.install(host);
  appScript.runInContext(context);

  const look = async <T>(what: string, find: () => T) => {
    try {
      return await until(what, find);
    } catch (error) {
      // A wait that fails says little by itself, so the message also tells what was on the screen,
      // which errors came and what was requested.
      (error as Error).message +=
        `\nThe screen shows: ${native.texts().join(' | ')}\n${errors.join('\n')}\n${requests.join('\n')}`;
      throw error;
    }
  };

  const phone: Phone = {
    hurry(times) {
      haste = times;
    },
    ignoreSockets() {
      isDeaf = true;
    },
    native,
    errors,
    requests,
    notices,
    // Only tells the app that it is in the background. Unlike after `kill`, its timers and sockets
    // go on.
    leaveApp: () => void native.call('RCTDeviceEventEmitter', 'emit', 'appStateDidChange', { app_state: 'background' }),
    setOnline(next) {
      isOnline = next;
      // Open sockets break without a closing handshake, as when a network disappears. `isOnline`
      // has changed before, so an attempt to reconnect fails as well.
      if (!next) for (const socket of sockets) socket.terminate();
      native.noteNetworkChange();
    },
    openApp: () =>
      void native.call('AppRegistry', 'runApplication', 'main', { rootTag: 1, initialProps: {}, fabric: true }),
    shows: async (text) => void (await look(`${text} to appear`, () => native.find(text))),
    tap: async (name) => void (await look(`${name} to tap`, () => native.tap(name))),
    async type(name, text) {
      // Waits for any change instead of the exact text, since a field may format what is typed.
      // Typing what the field already holds would therefore wait in vain.
      const before = native.written(name);
      await look(`the field ${name}`, () => native.type(name, text));
      await look(`"${text}" in the field "${name}"`, () => native.written(name) !== before);
    },
    kill() {
      // Comes first, so that the close events of the sockets below no longer reach the script.
      isRunning = false;
      running.delete(phone);
      for (const timer of timers.values()) clearTimeout(timer);
      for (const socket of sockets) socket.terminate();
    },
  };
  running.add(phone);
  return phone;
}
