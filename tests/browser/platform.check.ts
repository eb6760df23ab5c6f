/**
 * Platform features that need a real browser: storage across reloads and tabs, file transfers, and crypto in a worker.
 * Run: node scripts/run-tests.mjs tests/browser/platform.check.ts
 */
import assert from 'node:assert/strict';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { after, before, test } from 'node:test';
import { type Browser, type BrowserContext, chromium, type Page } from 'playwright-core';
import type { createStoredQueue } from '@/messaging/storedQueue';
import { pageScript } from '../pageScript';
import type * as Facilities from './platform.page';

declare const facilities: typeof Facilities;

/**
 * Filled in `before`, with the path as the key.
 */
const scripts = new Map<string, string>();
/**
 * Responses that are never sent. They are kept so that `after` can end them.
 */
const stuck: ServerResponse[] = [];
let browser: Browser;
/**
 * The tabs of one context share their storage. `openTab` uses whichever context is set here, so a
 * test that needs empty storage first puts a new one in place, which later tests then go on using.
 */
let context: BrowserContext;
let address: string;

async function answer(request: IncomingMessage, response: ServerResponse) {
  const path = request.url ?? '/';
  const script = scripts.get(path);
  if (script) return response.setHeader('content-type', 'text/javascript').end(script);
  if (path === '/upload') {
    let size = 0;
    // Reads the whole body before responding, so the number in the response shows how much really
    // arrived. The status 409 shows that a refusal reaches the caller as a result and not as an
    // error.
    for await (const chunk of request) size += chunk.length;
    return response.writeHead(409).end(`${request.method} ${request.headers['x-upsert']} ${size}`);
  }
  // Reads the start of the body and then never responds.
  if (path === '/stuck') return stuck.push(response);
  if (path === '/file') return response.end(Buffer.alloc(3_000_000, 1));
  if (path === '/broken') {
    // Announces 3,000,000 bytes but sends only a third. The connection breaks 100 ms later, when
    // the download is already under way.
    response.writeHead(200, { 'content-length': 3_000_000 }).write(Buffer.alloc(1_000_000));
    return setTimeout(() => response.destroy(), 100);
  }
  if (path !== '/') return response.writeHead(404).end();
  return response.setHeader('content-type', 'text/html').end('<!doctype html><script src="/page"></script>');
}

const server = createServer((request, response) => void answer(request, response).catch(() => response.destroy()));

async function openTab(): Promise<Page> {
  const page = await context.newPage();
  await page.goto(address);
  return page;
}

before(async () => {
  scripts.set('/page', await pageScript('tests/browser/platform.page.ts'));
  scripts.set('/worker', await pageScript('modules/ruzu-call/worker.ts'));
  // Port 0 lets the system choose a free one, so the address is known only once the server
  // listens.
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
  browser = await chromium.launch({ executablePath: '/usr/bin/chromium', args: ['--no-sandbox'] });
  context = await browser.newContext();
});

after(async () => {
  await browser?.close();
  // An unanswered request would keep its connection open, and the server closes only when no
  // connection is left.
  for (const response of stuck) response.destroy();
  server.close();
});

test('file storage in the browser meets the app’s requirements', async () => {
  const page = await openTab();
  const failures = await page.evaluate(async () => {
    const { fileCases, files } = facilities;
    const failed: string[] = [];
    for (const [what, run] of fileCases) {
      // Each case gets a folder named after it. An error is noted and not thrown, so that the
      // remaining cases still run and all failures are reported together.
      await run(files, files.join(files.documentFolder, what)).catch((error) =>
        failed.push(`${what}: ${error.message}`),
      );
    }
    return failed;
  });
  assert.deepEqual(failures, []);
});

test('data written while the page closes is there after a reload, and is stored encrypted', async () => {
  const page = await openTab();
  await page.evaluate(async () => {
    const { appState, secureItems } = facilities;
    await secureItems.open();
    // The reload below changes the phase of the app and so triggers these writes. Nothing waits
    // for them, just as when a user closes the page.
    appState.onAppPhase(() => {
      for (let i = 0; i < 20; i++) secureItems.set(`item ${i}`, `last word ${i}`);
    });
  });
  await page.reload();
  const [found, readable] = await page.evaluate(async () => {
    const { createTable, secureItems } = facilities;
    await secureItems.open();
    // Reads the stored rows directly and bypasses `secureItems`, which would return them
    // decrypted. Every value contains 'word', so a single unencrypted row would be counted.
    const rows = [...(await createTable<Uint8Array>('items').all()).values()];
    const texts = rows.map((row) => new TextDecoder().decode(row));
    return [
      Array.from({ length: 20 }, (_, i) => secureItems.get(`item ${i}`)),
      texts.filter((text) => text.includes('word')).length,
    ];
  });
  assert.deepEqual(
    found,
    Array.from({ length: 20 }, (_, i) => `last word ${i}`),
  );
  assert.equal(readable, 0);
});

test('an item that failed to save on a full disk is saved together with the next one', async () => {
  const page = await openTab();
  await page.evaluate(async () => {
    const { secureItems } = facilities;
    await secureItems.open();
    const { put } = IDBObjectStore.prototype;
    // Every attempt to store something now fails as on a full disk, until the original function is
    // put back before the second `keep`.
    IDBObjectStore.prototype.put = () => {
      throw new DOMException('No room', 'QuotaExceededError');
    };
    // The failure is expected. The value must stay in memory, and the next successful save has to
    // include it.
    await secureItems.keep('refused', 'first').catch(() => {});
    IDBObjectStore.prototype.put = put;
    await secureItems.keep('taken', 'second');
  });
  // Drops the memory of the page, so that both values can only come from the disk.
  await page.reload();
  await page.evaluate(() => facilities.secureItems.open());
  // `get` is passed on its own here, so it has to work without `this`.
  assert.deepEqual(await page.evaluate(() => ['refused', 'taken'].map(facilities.secureItems.get)), [
    'first',
    'second',
  ]);
});

test('two tabs that write the same items at the same time end up with the same values', async () => {
  context = await browser.newContext();
  const tabs = await Promise.all([openTab(), openTab()]);
  await Promise.all(tabs.map((tab) => tab.evaluate(() => facilities.secureItems.open())));
  // Playwright sends this function to the page as text. It can therefore use only its argument and
  // what exists in the page, and no variables of the test.
  const write = async (own: number) => {
    for (let i = 0; i < 100; i++) {
      facilities.secureItems.set('both', `${own} ${i}`);
      // Pauses at 0, 9, 18 and so on up to 99, so that the tab can take in what the other one
      // wrote between its own writes.
      if (i % 9 === 0) await new Promise((resolve) => setTimeout(resolve));
    }
    await facilities.secureItems.keep(`of ${own}`, 'kept');
  };
  await Promise.all(tabs.map((tab, i) => tab.evaluate(write, i)));
  // Gives the last messages between the tabs time to arrive.
  await new Promise((resolve) => setTimeout(resolve, 300));
  const read = () => ['both', 'of 0', 'of 1'].map(facilities.secureItems.get);
  // Which tab wins is left open. What counts is that both show the same value for 'both', and that
  // it is also the one found on the disk after a reload.
  const [first, second] = await Promise.all(tabs.map((tab) => tab.evaluate(read)));
  await tabs[0].reload();
  await tabs[0].evaluate(() => facilities.secureItems.open());
  const stored = await tabs[0].evaluate(read);
  assert.deepEqual(stored.slice(1), ['kept', 'kept']);
  assert.deepEqual([first, second], [stored, stored]);
});

test('a tab hears of the values that another one writes, and then finds them', async () => {
  context = await browser.newContext();
  const [tab, other] = [await openTab(), await openTab()];
  // Not awaited, because it ends only when the other tab writes. The title tells when the listener
  // is in place; a value written earlier could be missed.
  const heard = tab.evaluate(
    () =>
      new Promise((found) => {
        const { keyValue } = facilities;
        // Reads the value within the listener, because it has to be available by the time the
        // message arrives.
        keyValue.onOtherTabs!(async (keys) => found([keys, await keyValue.getItem('page')]));
        document.title = 'listens';
      }),
  );
  await tab.waitForFunction(() => document.title === 'listens');
  await other.evaluate(() => facilities.keyValue.setItem('page', 'newer'));
  assert.deepEqual(await heard, [['page'], 'newer']);
});

test('another tab takes over the queue of a closed tab, and never that of an open one', async () => {
  context = await browser.newContext();
  // Opens a tab with a queue and reports what `ready` took over from closed tabs. This is copied
  // before the tab's own item is added, because `take` fills the same array.
  const open = async (own: string) => {
    const tab = await openTab();
    const found = await tab.evaluate(async (item) => {
      const items: string[] = [];
      const queue = facilities.createStoredQueue<string>('queue', {
        items: () => items,
        take: (found) => items.push(...found),
      });
      // Later calls in the same tab find the array and the queue through `window`.
      Object.assign(window, { items, queue });
      await queue.ready();
      const found = [...items];
      items.push(item);
      await queue.save();
      return found;
    }, own);
    return { tab, found };
  };
  // Lets the tab take over what it may, then shows what it holds.
  const look = (tab: Page) =>
    tab.evaluate(async () => {
      const { items, queue } = window as unknown as { items: string[]; queue: ReturnType<typeof createStoredQueue> };
      await queue.adopt();
      return items.join(' ');
    });
  const [first, second] = [await open('a'), await open('b')];
  assert.deepEqual([first.found, second.found], [[], []]);
  // Both tabs are open, so each keeps just its own item.
  assert.deepEqual([await look(first.tab), await look(second.tab)], ['a', 'b']);
  await first.tab.close();
  // The second tab now holds its own item and that of the closed one. From here on 'a' belongs to
  // it, so the third tab finds nothing, even though the first is gone.
  assert.equal(await look(second.tab), 'b a');
  const third = await open('c');
  assert.deepEqual(third.found, []);
  await second.tab.close();
  await third.tab.close();
  // Two queues were left behind, one with 'b' and 'a' and one with 'c'. The result is sorted
  // because the order in which they are taken over doesn't matter.
  assert.deepEqual((await open('d')).found.sort(), ['a', 'b', 'c']);
});

test('a new item is saved even while another tab locks the database, and that tab takes it over when the page closes', async () => {
  context = await browser.newContext();
  const [staying, ending] = [await openTab(), await openTab()];
  await staying.evaluate(async () => {
    const items: string[] = [];
    // Leaves out items that are already there, so that taking over the same one twice does no
    // harm.
    const take = (found: string[]) => void items.push(...found.filter((item) => !items.includes(item)));
    const queue = facilities.createStoredQueue<string>('queue', { items: () => items, take });
    Object.assign(window, { items });
    await queue.ready();
    facilities.claims.onOtherEnded(() => queue.adopt());
    // An IndexedDB transaction stays open as long as requests follow each other.
    const opening = indexedDB.open('ruzuvavi.values');
    await new Promise((resolve) => {
      opening.onsuccess = resolve;
    });
    const rows = opening.result.transaction('rows', 'readwrite').objectStore('rows');
    const until = Date.now() + 1500;
    // Each answer triggers the next request until 1.5 seconds have passed. Until then, no other
    // transaction can write to these rows, not even from another tab. The key needn't exist for
    // this.
    const goOn = () => {
      if (Date.now() < until) rows.get('x').onsuccess = goOn;
    };
    goOn();
  });
  await ending.evaluate(async () => {
    const items = ['before it was ready'];
    const queue = facilities.createStoredQueue<string>('queue', { items: () => items, take() {} });
    facilities.claims.onOtherEnded(() => {});
    // The other tab must know of this one before it ends. Nobody closes a page so soon after it opened.
    const pages = async () =>
      (await navigator.locks.query()).held!.filter(({ name }) => name!.startsWith('ruzuvavi.page.'));
    // Each open page holds a lock whose name starts this way, so two of them mean that both tabs
    // are there.
    while ((await pages()).length < 2) await new Promise((resolve) => setTimeout(resolve, 10));
    // Called without `ready`, and not awaited: the database is still locked by the other tab, and
    // this one is closed right away. The item must survive nevertheless.
    queue.saveNow();
  });
  await ending.close();
  await staying.waitForFunction(() => (window as unknown as { items: string[] }).items.length > 0);
  assert.deepEqual(await staying.evaluate(() => (window as unknown as { items: string[] }).items), [
    'before it was ready',
  ]);
});

test('transfers report progress, can be cancelled, and leave no partial files', async () => {
  const page = await openTab();
  const told = await page.evaluate(async () => {
    const { files } = facilities;
    const at = (name: string) => files.join(files.cacheFolder, 'transfers', name);
    // Turns an error into text that can be returned from the page and compared.
    const nameOf = (error: Error) => `${error.name} ${error.message}`;
    await files.writeBytes(at('up'), new Uint8Array(3_000_000));

    let sent: number[] = [];
    const headers = { 'x-upsert': 'false' };
    const onProgress = (...progress: number[]) => {
      // Keeps only the latest report, which must name the full size twice, as the amount sent and
      // as the total.
      sent = progress;
    };
    const upload = await files.upload(at('up'), '/upload', { headers, onProgress });
    const stop = new AbortController();
    // '/stuck' never responds, so only this signal can end the upload.
    setTimeout(() => stop.abort(), 200);
    const stopped = await files.upload(at('up'), '/stuck', { signal: stop.signal }).catch((error) => error.name);

    const download = await files.download('/file', at('down'));
    const missing = await files.download('/none', at('missing'));
    const broken = await files.download('/broken', at('broken')).catch(nameOf);
    // `join` turns an empty name into underscores, as `fileCases` requires. Without the last two
    // characters, the address of the folder is left. Neither the missing nor the broken download
    // may show up in it.
    const left = (await files.list(at('').slice(0, -2))).map(({ name, size }) => `${name} ${size}`).sort();
    return { upload, sent, stopped, download, missing, broken, left };
  });
  assert.deepEqual(told, {
    upload: { status: 409, body: 'POST false 3000000' },
    sent: [3_000_000, 3_000_000],
    stopped: 'AbortError',
    download: { status: 200, size: 3_000_000 },
    missing: { status: 404, size: 0 },
    broken: 'TypeError Network request failed',
    left: ['down 3000000', 'up 3000000'],
  });
});

test('a worker encrypts, decrypts, splits and joins files', async () => {
  const page = await openTab();
  const told = await page.evaluate(async () => {
    const { files, RuzuCall, toBase64 } = facilities;
    const at = (name: string) => files.join(files.cacheFolder, 'work', name);
    const key = toBase64(new Uint8Array(32));
    // The pattern repeats every 251 bytes, which fits into no round block size. A block in the
    // wrong place would therefore show: the one at 2,000,000 starts with 32 and not with 0.
    const plain = Uint8Array.from({ length: 5_000_000 }, (_, i) => i % 251);
    await files.writeBytes(at('plain'), plain);
    await RuzuCall.encryptFile(at('plain'), at('locked'), key);
    // Slightly more than 5,000,000 bytes in pieces of at most 2,000,000 make three parts.
    const parts = await RuzuCall.splitFile(at('locked'), at('parts'), 2_000_000);
    await RuzuCall.joinFiles(parts, at('joined'));
    await RuzuCall.decryptFile(at('joined'), at('open'), key);
    const open = await files.readBytes(at('open'));
    // The first part alone is an incomplete file. Decrypting it has to fail and must not leave
    // behind what was decrypted up to then.
    const cut = RuzuCall.decryptFile(parts[0]!, at('cut'), key);
    return {
      parts: parts.length,
      same: open.length === plain.length && open.every((byte, i) => byte === plain[i]),
      cut: await cut.then(() => 'opened').catch(() => 'refused'),
      cutFile: await files.info(at('cut')),
    };
  });
  assert.deepEqual(told, { parts: 3, same: true, cut: 'refused', cutFile: null });
  // All of the calls above share one worker.
  assert.equal(page.workers().length, 1);
});

test('a protected secret can be read only after the user has verified their identity', async () => {
  context = await browser.newContext();
  const page = await context.newPage();
  // Adds a simulated authenticator to the page, since nobody is there to touch a sensor.
  // `isUserVerified` decides whether it confirms the user's identity.
  const system = await context.newCDPSession(page);
  await system.send('WebAuthn.enable');
  const { authenticatorId } = await system.send('WebAuthn.addVirtualAuthenticator', {
    options: {
      protocol: 'ctap2',
      ctap2Version: 'ctap2_1',
      transport: 'internal',
      hasResidentKey: true,
      hasUserVerification: true,
      hasPrf: true,
      isUserVerified: true,
    },
  });
  // Passkeys require a host name and don't work with an IP address.
  await page.goto(address.replace('127.0.0.1', 'localhost'));
  await page.waitForFunction(() => facilities.phoneLock.canGuard());
  await page.evaluate(() => facilities.phoneLock.keep('a.key', 'the secret', ''));
  // After the reload, the secret can't come from memory.
  await page.reload();
  const read = () => page.evaluate(() => facilities.phoneLock.read('a.key', ''));
  assert.deepEqual(await read(), { secret: 'the secret' });
  // From now on the identity check fails. The secret is still stored, so the answer is 'refused'
  // and not 'missing'.
  await system.send('WebAuthn.setUserVerified', { authenticatorId, isUserVerified: false });
  assert.equal(await read(), 'refused');
  // Removing requires no verification, which is still switched off here. The read that follows
  // reports 'missing', so an absent secret is told apart from a refused one.
  await page.evaluate(() => facilities.phoneLock.remove('a.key'));
  assert.equal(await read(), 'missing');
});
