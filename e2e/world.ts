/** Where the walks happen: a backend of their own with the built app beside it, and a phone for everybody. */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { type Browser, type BrowserContext, type CDPSession, chromium, type Page, type Request } from 'playwright-core';
import { root } from '../backend/root.ts';
import { startProgram } from '../tests/backend/harness.ts';
import { pageScript } from '../tests/pageScript.ts';
import type * as SignUp from './signUp.page.ts';
import { chatsTab, newNumber, TEST_CODE } from './steps.ts';
import { type Bad, startWeather } from './weather.ts';

/** How long something may take to appear. */
const PATIENCE = Number(process.env.PATIENCE ?? 15_000);

const LIKE_A_PHONE = { viewport: { width: 390, height: 844 }, locale: 'en-CM' };

/** A phone with the app, held in the hand of whoever the test names. */
export interface Phone {
  /** What it shows now; another one after the app was closed. */
  page: Page;
  context: BrowserContext;
  openApp(): Promise<void>;
  /** From now on its processor is so many times slower than this machine's. */
  slowDown(times: number): Promise<void>;
  /** What went wrong behind the screen. */
  errors: string[];
  /** Every alert that was shown. */
  alerts: string[];
  /** What it asked the backend, what it was answered, and what the live feed told. */
  traffic: string[];
}

export interface Person extends Phone {
  id: string;
  name: string;
  /** As it is typed, without the country's code. */
  number: string;
}

declare const facilities: typeof SignUp;

export interface World {
  url: string;
  /** Where the backend keeps everything. */
  data: string;
  /**
   * `at` is another way to the same backend, `slower` what `slowDown` does from the beginning. `allows` names what its owner has
   * let the app use, such as "microphone".
   */
  phone(how?: {
    at?: string;
    slower?: number;
    allows?: string[];
    before?: (page: Page) => Promise<void>;
  }): Promise<Phone>;
  /** The same with somebody who is signed in, in a second: for walks that are not about signing in. */
  person(name: string, how?: Parameters<World['phone']>[0]): Promise<Person>;
  /** A page without the app, for a script that asks the same backend. */
  bare(script: string): Promise<Page>;
  /** Kills the backend in the midst of its work and starts it again. */
  restart(): Promise<void>;
  /** Ends the backend; the phones stay. */
  stopBackend(): Promise<void>;
  /** Requests that the bad network lost so far. */
  lost(): number;
  /** Leaves pictures of all phones behind, for whoever has to find out what went wrong. */
  lookBack(): Promise<void>;
  close(): Promise<void>;
}

interface Conditions {
  weather?: Bad;
  /** The shops and channels that a newcomer finds. */
  samples?: boolean;
}

/** Lets something happen in a world of its own. */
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

async function openWorld({ weather: bad, samples }: Conditions): Promise<World> {
  const folder = mkdtempSync(join(tmpdir(), 'ruzuvavi-walk-'));
  const data = join(folder, 'data');
  const app = resolve(root, process.env.APP_FOLDER ?? 'dist/web');
  const start = async () => {
    const program = await startProgram('--data', data, '--app', app, ...(samples ? ['--samples'] : []));
    if (!program.url) throw new Error(`The backend did not start: ${program.output()}`);
    return program;
  };
  let program = await start();
  const weather = bad && (await startWeather(bad));
  if (weather) weather.backend = program.url;
  const browser: Browser = await chromium.launch({
    executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium',
    args: [
      '--no-sandbox',
      '--disable-background-timer-throttling',
      '--disable-renderer-backgrounding',
      // For calls: a camera and a microphone to try with, also on a machine without a network.
      '--use-fake-device-for-media-stream',
      '--allow-loopback-in-peer-connection',
    ],
  });
  const phones: Phone[] = [];
  const url = weather?.url ?? program.url!;

  const stopBackend = async (signal: NodeJS.Signals = 'SIGTERM') => {
    if (weather) weather.backend = undefined;
    program.child.kill(signal);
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
      // No authority knows a gateway that a measurement puts in between.
      const trust = { ignoreHTTPSErrors: at.startsWith('https:') };
      const context = await browser.newContext({ ...LIKE_A_PHONE, ...trust, permissions: allows });
      context.setDefaultTimeout(bad ? 4 * PATIENCE : PATIENCE);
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
      if (weather) weather.backend = program.url;
    },
    stopBackend,
    lost: () => weather?.lost ?? 0,
    lookBack: () => lookBack(phones),
    async close() {
      await browser.close();
      weather?.close();
      await stopBackend();
      rmSync(folder, { recursive: true, force: true });
    },
  };
  return world;
}

export function noteErrors(page: Page, errors: string[]): void {
  page.on('pageerror', (error) => errors.push(error.stack || String(error)));
  page.on('console', (message) => {
    // The browser itself tells of each lost request, that a page which nobody has touched yet may not shake, and that a page
    // was left while its service worker was on its way.
    const isOwn =
      !/^Failed to load resource|^WebSocket connection|^Blocked call to navigator.vibrate|^An unknown error occurred when fetching the script/.test(
        message.text(),
      );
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
