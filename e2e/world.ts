/** Test environment: a backend with the built app, and a browser context ("phone") for each person. */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { type Browser, type BrowserContext, type CDPSession, chromium, type Page, type Request } from 'playwright-core';
import { openDatabase } from '../backend/db/open.ts';
import { root } from '../backend/root.ts';
import { startProgram } from '../tests/backend/harness.ts';
import { pageScript } from '../tests/pageScript.ts';
import { type NetworkFaults, startBadNetwork, type Trap } from './badNetwork.ts';
import type * as SignUp from './signUp.page.ts';
import { chatsTab, newNumber, TEST_CODE } from './steps.ts';

/** Default timeout in ms for elements to appear, and for clicks, which a busy machine can keep waiting for long. */
const PATIENCE = Number(process.env.PATIENCE ?? 30_000);

const LIKE_A_PHONE = { viewport: { width: 390, height: 844 }, locale: 'en-CM' };

/** A browser context with the app, used by one person. */
export interface Phone {
  /** The open page. Replaced when the app is closed and opened again. */
  page: Page;
  context: BrowserContext;
  openApp(): Promise<void>;
  /** Makes the CPU slower by this factor. */
  slowDown(times: number): Promise<void>;
  /** Uncaught errors and console errors. */
  errors: string[];
  /** Texts of all alerts that appeared. */
  alerts: string[];
  /** Log of requests, responses and realtime messages. */
  traffic: string[];
}

export interface Person extends Phone {
  id: string;
  name: string;
  /** Phone number without the country code. */
  number: string;
}

declare const facilities: typeof SignUp;

export interface World {
  url: string;
  /** Folder with the backend's data. */
  data: string;
  /**
   * Opens the app in a new browser context. `at` is another address of the same backend, `slower` the initial value for
   * `slowDown`, `allows` the granted permissions, such as "microphone".
   */
  phone(how?: {
    at?: string;
    slower?: number;
    allows?: string[];
    before?: (page: Page) => Promise<void>;
  }): Promise<Phone>;
  /** Like `phone`, but already signed in, which takes only a second. For tests that are not about signing in. */
  person(name: string, how?: Parameters<World['phone']>[0]): Promise<Person>;
  /** A page without the app, for scripts that talk to the backend. */
  bare(script: string): Promise<Page>;
  /** Kills the backend without a clean shutdown and starts it again. */
  restart(): Promise<void>;
  /** Stops the backend. The phones stay open. */
  stopBackend(): Promise<void>;
  /** Leaves all requests without an answer until the returned function is called. */
  pauseBackend(): () => void;
  /** Number of requests that the bad network has lost. */
  lost(): number;
  /**
   * Makes requests meet a trap, until this is called without one. Requests that got no answer never get one. Needs
   * the condition `network`.
   */
  setTrap(trap?: Trap): void;
  /** Saves screenshots and traffic logs of all phones, for debugging a failed test. */
  lookBack(): Promise<void>;
  close(): Promise<void>;
}

interface Conditions {
  network?: NetworkFaults;
  /** Creates the sample shops and channels that new users see. */
  samples?: boolean;
  /** Payments are real: the backend asks the payment company in the setting PAY_URL. */
  isLive?: boolean;
  /** Folder of the built app. */
  app?: string;
}

export const builtApp = () => resolve(root, process.env.APP_FOLDER ?? 'dist/web');

/** Runs `work` in a new test environment. */
export async function inWorld<T>(conditions: Conditions, work: (world: World) => Promise<T>): Promise<T> {
  const world = await openWorld(conditions);
  try {
    return await work(world);
  } catch (error) {
    await world.lookBack();
    throw error;
  } finally {
    await world.close();
  }
}

let signUpScript: Promise<string> | undefined;

async function openWorld({ network: faults, samples, isLive, app = builtApp() }: Conditions): Promise<World> {
  const folder = mkdtempSync(join(tmpdir(), 'ruzuvavi-walk-'));
  const data = join(folder, 'data');
  const start = async () => {
    const program = await startProgram('--data', data, '--app', app, ...(samples ? ['--samples'] : []));
    if (!program.url) throw new Error(`The backend did not start: ${program.output()}`);
    return program;
  };
  if (isLive) {
    const database = await openDatabase({ folder: join(data, 'db') });
    await database.asOwner("update public.app_config set value = 'live' where key = 'payments_mode'");
    await database.close();
  }
  let program = await start();
  const network = faults && (await startBadNetwork(faults));
  if (network) network.backend = program.url;
  const browser: Browser = await chromium.launch({
    executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium',
    args: [
      '--no-sandbox',
      '--disable-background-timer-throttling',
      '--disable-renderer-backgrounding',
      // Fake camera and microphone for calls, and media connections on machines without a network.
      '--use-fake-device-for-media-stream',
      '--allow-loopback-in-peer-connection',
    ],
  });
  const phones: Phone[] = [];
  const url = network?.url ?? program.url!;

  const stopBackend = async (signal: NodeJS.Signals = 'SIGTERM') => {
    if (network) network.backend = undefined;
    program.child.kill(signal);
    program.child.kill('SIGCONT');
    await program.ended;
  };

  const world: World = {
    url,
    data,
    async person(name, how) {
      const number = newNumber();
      signUpScript ??= pageScript('e2e/signUp.page.ts');
      const content = await signUpScript;
      let id = '';
      const phone = await world.phone({
        ...how,
        async before(page) {
          await how?.before?.(page);
          const blank = `${how?.at ?? url}/`;
          await page.route(blank, (route) => route.fulfill({ contentType: 'text/html', body: '<!doctype html>' }));
          await page.goto(blank);
          await page.addScriptTag({ content });
          id = await page.evaluate(
            ([phone, code, name]) => facilities.signUp(phone!, code!, name!),
            [`+237${number}`, TEST_CODE, name],
          );
          await page.unroute(blank);
        },
      });
      await chatsTab(phone.page).waitFor();
      return Object.assign(phone, { id, name, number });
    },
    async phone({ at = url, slower = 1, allows = [], before } = {}) {
      // Measurements use a gateway with a self-signed certificate.
      const trust = { ignoreHTTPSErrors: at.startsWith('https:') };
      const context = await browser.newContext({ ...LIKE_A_PHONE, ...trust, permissions: allows });
      context.setDefaultTimeout(faults ? 2 * PATIENCE : PATIENCE);
      const phone = { context, errors: [] as string[], alerts: [] as string[], traffic: [] as string[] } as Phone;
      let tools: CDPSession;
      phone.slowDown = async (times) => {
        slower = times;
        await tools.send('Emulation.setCPUThrottlingRate', { rate: times });
      };
      phone.openApp = async () => {
        phone.page = await context.newPage();
        noteTraffic(phone.page, phone.traffic);
        noteErrors(phone.page, phone.errors);
        tools = await context.newCDPSession(phone.page);
        await phone.slowDown(slower);
        await before?.(phone.page);
        before = undefined;
        await phone.page.goto(at);
      };
      await context.exposeFunction('heardAlert', (text: string) => phone.alerts.push(text));
      await context.addInitScript(() => {
        let shown: Element | null = null;
        new MutationObserver(() => {
          const alert = document.querySelector('[aria-modal] [role=alert]');
          if (alert && alert !== shown) {
            (window as unknown as { heardAlert(text: string | null): void }).heardAlert(alert.textContent);
          }
          shown = alert;
        }).observe(document, { childList: true, subtree: true });
      });
      phones.push(phone);
      await phone.openApp();
      return phone;
    },
    async bare(script) {
      const page = await (await browser.newContext(LIKE_A_PHONE)).newPage();
      await page.route(`${url}/`, (route) => route.fulfill({ contentType: 'text/html', body: '<!doctype html>' }));
      await page.goto(url);
      await page.addScriptTag({ content: script });
      return page;
    },
    async restart() {
      await stopBackend('SIGKILL');
      program = await start();
      if (network) network.backend = program.url;
    },
    stopBackend,
    pauseBackend() {
      program.child.kill('SIGSTOP');
      return () => program.child.kill('SIGCONT');
    },
    lost: () => network?.lost ?? 0,
    setTrap(trap) {
      network!.trap = trap;
    },
    lookBack: () => lookBack(phones),
    async close() {
      // Otherwise a test fails that ends while a route of its own waits for an answer.
      for (const { page } of phones) page.unrouteAll({ behavior: 'ignoreErrors' }).catch(() => {});
      await browser.close();
      network?.close();
      await stopBackend();
      rmSync(folder, { recursive: true, force: true });
    },
  };
  return world;
}

/** Messages of the browser itself. The service worker fetches files that were lost once more at the next start. */
const NOT_OURS = [
  'Failed to load resource',
  'WebSocket connection',
  // Vibration before the first tap.
  'Blocked call to navigator.vibrate',
  // A page that was left while its service worker was loading.
  'An unknown error occurred when fetching the script',
  'Not all files of the app are cached yet: TypeError: Failed to fetch',
  'Not all files of the app are cached yet: AbortError',
];

export function noteErrors(page: Page, errors: string[]): void {
  page.on('pageerror', (error) => errors.push(error.stack || String(error)));
  page.on('console', (message) => {
    const isOwn = !NOT_OURS.some((start) => message.text().startsWith(start));
    if (message.type() === 'error' && isOwn) errors.push(message.text());
  });
}

function noteTraffic(page: Page, notes: string[]) {
  const note = (what: string) => notes.push(`${new Date().toISOString().slice(11, 23)} ${what}`);
  const nameOf = (request: Request) => `${request.method()} ${request.url().split('/v1/')[1] ?? request.url()}`;
  page.on('request', (request) => note(`> ${nameOf(request)}`));
  page.on('response', (response) => note(`< ${response.status()} ${nameOf(response.request())}`));
  page.on('requestfailed', (request) => note(`lost: ${nameOf(request)}`));
  page.on('websocket', (socket) => {
    note('live feed opened');
    socket.on('framereceived', ({ payload }) => note(`told: ${String(payload).slice(0, 300)}`));
    socket.on('close', () => note('live feed closed'));
  });
}

async function lookBack(phones: readonly Phone[]) {
  const folder = join(root, '.build', 'walks');
  mkdirSync(folder, { recursive: true });
  for (const [i, { page, errors, alerts, traffic }] of phones.entries()) {
    const file = join(folder, `phone-${process.pid}-${i + 1}.png`);
    writeFileSync(file.replace(/png$/, 'txt'), traffic.join('\n'));
    await page.screenshot({ path: file }).catch(() => {});
    console.error(`Phone ${i + 1}: ${file}`, {
      at: page.url(),
      alerts,
      errors: errors.slice(-8),
    });
    console.error(
      await page
        .locator('body')
        .ariaSnapshot()
        .catch(() => ''),
    );
  }
}
