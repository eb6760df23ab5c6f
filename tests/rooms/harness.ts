import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { AccessToken, RoomServiceClient, type VideoGrant } from 'livekit-server-sdk';
import { type BrowserContext, chromium, type Page } from 'playwright-core';
import type { Context } from '../../backend/http.ts';
import { openKeys } from '../../backend/keys.ts';
import { roomsAt } from '../../backend/rooms/index.ts';
import { root } from '../../backend/root.ts';
import { listen } from '../../backend/server.ts';
import { siteIn } from '../../backend/site.ts';
import { ownPort } from '../ownPort.ts';
import { pageScript } from '../pageScript.ts';
import type * as Caller from './caller.page.ts';

declare const facilities: typeof Caller;

/** Generous for busy machines. It doesn't slow down the tests, because waiting ends as soon as the condition is met. */
const PATIENCE = 60_000;

export async function until(what: string, holds: () => unknown) {
  const end = Date.now() + PATIENCE;
  while (!(await holds())) {
    if (Date.now() > end) throw new Error(`This did not happen: ${what}`);
    await new Promise((resolve) => setTimeout(resolve, 100));
  }
}

/** Starts the backend's server with only the call rooms, because calls need no database. */
async function startRooms(folder: string) {
  const rooms = roomsAt('127.0.0.1');
  let ready!: (context: Context) => void;
  const context = new Promise<Context>((resolve) => {
    ready = resolve;
  });
  const server = await listen([rooms], context, {
    host: '127.0.0.1',
    port: ownPort(),
    otherwise: siteIn(folder),
  });
  const made = { keys: openKeys(folder), settings: { url: server.url, folder } } as Context;
  const stop = await rooms.start?.(made);
  ready(made);
  return {
    url: server.url,
    async close() {
      await stop?.();
      await server.close();
    },
  };
}

export async function openCalls() {
  const folder = mkdtempSync(join(tmpdir(), 'ruzuvavi-calls-'));
  const client = join(root, 'node_modules', 'livekit-client', 'dist');
  writeFileSync(join(folder, 'index.html'), '<!doctype html><script src="/page.js"></script>');
  writeFileSync(join(folder, 'page.js'), await pageScript('tests/rooms/caller.page.ts'));
  writeFileSync(join(folder, 'cipher.js'), readFileSync(join(client, 'livekit-client.e2ee.worker.js')));
  let server = await startRooms(folder);
  // The settings that the backend passes to its functions.
  const { LIVEKIT_URL: url = '', LIVEKIT_API_KEY: key, LIVEKIT_API_SECRET: secret } = process.env;
  const browser = await chromium.launch({
    executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium',
    args: [
      '--no-sandbox',
      '--use-fake-device-for-media-stream',
      '--allow-loopback-in-peer-connection',
      '--autoplay-policy=no-user-gesture-required',
      '--disable-background-timer-throttling',
      '--disable-renderer-backgrounding',
    ],
  });

  return {
    url,
    service: new RoomServiceClient(url, key, secret),
    /** Creates a short-lived access token like the backend's functions do. */
    pass(identity: string, room: string, grants: VideoGrant = {}) {
      const token = new AccessToken(key, secret, { identity, ttl: 300 });
      token.addGrant({ room, roomJoin: true, ...grants });
      return token.toJwt();
    },
    async person(identity: string) {
      const context = await browser.newContext({ permissions: ['camera', 'microphone'] });
      const page = await context.newPage();
      page.on('pageerror', (error) => console.error(`${identity}: ${error.message}`));
      await page.goto(server.url);
      return new Person(identity, context, page, (room) => this.pass(identity, room), url);
    },
    /** Restarts the server at the same address. */
    async restart() {
      await server.close();
      server = await startRooms(folder);
    },
    async close() {
      await browser.close();
      await server.close();
      rmSync(folder, { recursive: true, force: true });
    },
  };
}

export class Person {
  constructor(
    readonly identity: string,
    readonly context: BrowserContext,
    readonly page: Page,
    private readonly passTo: (room: string) => Promise<string>,
    private readonly url: string,
  ) {}

  async join(room: string, choices: Caller.Choices = {}, pass?: string) {
    const given = [this.url, pass ?? (await this.passTo(room)), choices] as const;
    await this.page.evaluate(([url, pass, choices]) => facilities.join(url, pass, choices), given);
  }

  leave() {
    return this.page.evaluate(() => facilities.room?.disconnect());
  }

  received() {
    return this.page.evaluate(() => facilities.received());
  }

  /** Waits until more media arrives than until now. */
  async gets(...what: string[]) {
    const before = await this.received();
    await until(`${this.identity} gets ${what.join(' and ')}`, async () => {
      const now = await this.received();
      return what.every((name) => (now[name]?.amount ?? 0) > (before[name]?.amount ?? 0));
    });
  }

  /** Waits for these events or messages. */
  async hears(...what: string[]) {
    await until(`${this.identity} hears ${what.join(' and ')}`, async () => {
      const heard = await this.page.evaluate(() => [...facilities.events, ...facilities.messages]);
      return what.every((one) => heard.includes(one));
    });
  }
}

export type Calls = Awaited<ReturnType<typeof openCalls>>;
