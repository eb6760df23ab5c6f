/** Notifications, offline start and service worker of the web app. */
import assert from 'node:assert/strict';
import { cpSync, mkdtempSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { NO_FAULTS } from './badNetwork.ts';
import { button, until, untilCached } from './screen.ts';
import {
  ARRIVED,
  bubble,
  chatLine,
  chatsTab,
  findByNumber,
  leaveChat,
  openChat,
  send,
  signOut,
  signUp,
} from './steps.ts';
import { builtApp, inWorld, type Person } from './world.ts';

/**
 * Reads the notices while holding a named lock, so a holder of the same lock elsewhere in this
 * origin can't be halfway through changing them. Each notice becomes one string, for example "Bih:
 * Hello", and the order of the browser's list is kept.
 */
const shown = (page: Page) =>
  page.evaluate(async () => {
    const worker = await navigator.serviceWorker.ready;
    const all = await navigator.locks.request('ruzuvavi.notices', () => worker.getNotifications());
    return all.map(({ title, body }) => `${title}: ${body}`);
  });

/**
 * Polls every 50 ms for up to 15 seconds, then reads once more and asserts. A list that never
 * matches therefore fails with a readable difference instead of a bare timeout. For an empty list
 * it returns as soon as no notice is left, and doesn't check that none comes later.
 */
async function expectShown(page: Page, expected: readonly string[]): Promise<void> {
  // This deadline hides the imported `until` inside the function.
  const until = Date.now() + 15_000;
  // Converting an array to a string joins its items with commas, so this quick comparison depends
  // on the order of the notices too.
  while (String(await shown(page)) !== String(expected) && Date.now() < until) await page.waitForTimeout(50);
  assert.deepEqual(await shown(page), expected);
}

test('notifications appear for every chat except the open one and open their chat, and typed addresses do not link devices', () =>
  inWorld({}, async (world) => {
    const [awa, bih, cyr] = await Promise.all([world.phone(), world.phone(), world.phone()]);
    const { page } = awa;
    await awa.context.grantPermissions(['notifications']);
    // Only Awa's number is kept, because the other two find her with it. Nobody has to find Bih or
    // Cyr.
    const [number] = await Promise.all([signUp(page, 'Awa'), signUp(bih.page, 'Bih'), signUp(cyr.page, 'Cyr')]);
    await Promise.all([bih, cyr].map((other) => findByNumber(other.page, number, 'Awa')));
    await send(bih.page, 'Hello');
    await expectShown(page, ['Bih: Hello']);

    // The reload makes Bih's chat the address the page was loaded with. Later the page moves on to
    // another chat without a load, and then Bih's messages must raise notices again.
    await openChat(page, 'Bih');
    await page.reload();
    await send(bih.page, 'On the screen');
    await bubble(page, 'On the screen').waitFor();
    await send(cyr.page, 'Elsewhere');
    // The exact list proves three things at once: Cyr's message raised a notice, Bih's message on
    // the screen raised none, and the earlier "Bih: Hello" is gone.
    await expectShown(page, ['Cyr: Elsewhere']);

    // Browsers focus a window only after a real tap, so this ignores the error. The rest of the handler still runs.
    await awa.context
      .serviceWorkers()[0]!
      .evaluate('registration.getNotifications().then(([one]) => open(one)).catch(() => {})');
    // Only Cyr sent this text, so its bubble shows that the page has moved from Bih's chat to the
    // chat of the notice.
    await bubble(page, 'Elsewhere').waitFor();
    await send(bih.page, 'The chat that the page was loaded with');
    await expectShown(page, ['Bih: The chat that the page was loaded with']);

    // Not a valid link: it could trick the user into linking an attacker's computer.
    await page.goto(`${world.url}/link-device?qr=theirs`);
    await chatLine(page, 'Bih').waitFor();
    // Signing out must leave no notice behind, because it would still show a message of the
    // account that has left.
    await signOut(page);
    await expectShown(page, []);
    assert.deepEqual(awa.errors, []);
  }));

/** Waits until the browser has stored the list of chats with this message, which happens with a delay. */
const untilListStored = (page: Page, message: string) =>
  until('the chat list is stored', () =>
    page.evaluate(async (message) => {
      // Turns a database request into a promise. It is defined in here because the browser
      // receives only the source of this callback and can't see names from outside. The message is
      // passed as an argument for the same reason.
      const answer = <T>(request: IDBRequest<T>) =>
        new Promise<T>((resolve, reject) => {
          request.onsuccess = () => resolve(request.result);
          request.onerror = () => reject(request.error);
        });
      const database = await answer(indexedDB.open('ruzuvavi.values'));
      const rows = database.transaction('rows').objectStore('rows');
      // The range covers the keys that begin with this prefix, since "~" sorts after letters and
      // digits: "ruzuvavi.chats.x1" lies inside it, "ruzuvavi.chatt" does not.
      const lists = await answer(rows.getAll(IDBKeyRange.bound('ruzuvavi.chats.', 'ruzuvavi.chats.~')));
      // An open connection would hold up a later upgrade or deletion of this database, and this
      // function runs again on every poll.
      database.close();
      return lists.some((list) => list.includes(message));
    }, message),
  );

/** Detects when the deferred script must load before the first render, which slows down the start. */
function noteEarlyNeed() {
  // Must be added as an init script, so that the observer is in place before the page adds its own
  // scripts.
  new MutationObserver((changes) => {
    const added = changes.flatMap(({ addedNodes }) => [...addedNodes]);
    // The deferred code can arrive in two ways: as a script element that holds the code itself, or
    // as one that loads the file by its address.
    const isRead = added.some(
      (node) => node instanceof HTMLScriptElement && (node.text.startsWith('__d(') || node.src.includes('/later-')),
    );
    // An empty root means that nothing has been rendered yet, and a root that doesn't exist yet
    // counts as empty too. The flag sits on the window, so it stays set until the next page load.
    if (isRead && !document.getElementById('root')?.textContent) Object.assign(window, { neededEarly: true });
  }).observe(document, { childList: true, subtree: true });
}
/**
 * Answers for the current page load only, because a reload brings a new window without the flag.
 */
const neededEarly = (page: Page) => page.evaluate(() => 'neededEarly' in window);

/** Reading the first script delays every start. What the first screen doesn't need belongs into the deferred script. */
const MAX_FIRST_SCRIPT_BYTES = 1_380_000;
/**
 * Measures the script after the browser has unpacked it, so compression during the transfer
 * doesn't lower the number. The page must be able to load the file, which is why this is called
 * while the backend still runs.
 */
const firstScriptBytes = (page: Page) =>
  page.evaluate(async () => {
    const { src } = document.querySelector<HTMLScriptElement>('script[src*="/entry-"]')!;
    return (await (await fetch(src)).arrayBuffer()).byteLength;
  });

test("the browser's Back shows each list as it was left, also after an earlier Back in another tab", () =>
  inWorld({}, async (world) => {
    const { page, errors } = await world.person('Awa');
    await page.reload();
    // The third round repeats the first one after Back was used in the "Me" tab. It fails if that
    // Back has disturbed the list of the "Discover" tab.
    for (const [tab, entry] of [
      ['Discover', 'Communities'],
      ['Me', /^Linked devices/],
      ['Discover', 'Communities'],
    ] as const) {
      await page.getByRole('tab', { name: tab }).click();
      // A handle stays tied to this one element, while a locator would search again. If the list
      // were rebuilt on Back, the handle would point to a removed element and the wait for
      // "visible" below would fail.
      const row = (await button(page, entry).elementHandle())!;
      const list = page.url();
      await row.click();
      // The new address and the hidden row together show that the next screen has replaced the
      // list. Going back earlier could pass without the list ever having been left.
      await page.waitForURL((url) => url.href !== list);
      await row.waitForElementState('hidden');
      await page.goBack();
      await row.waitForElementState('visible');
      assert.equal(page.url(), list);
    }
    assert.deepEqual(errors, []);
  }));

test('without a connection to the server the app starts, shows its chats and accepts a message', () =>
  inWorld({}, async (world) => {
    const [awa, bih] = await Promise.all([world.phone(), world.phone()]);
    // This time the second number is kept, because Awa is the one who searches for Bih.
    const [, number] = await Promise.all([signUp(awa.page, 'Awa'), signUp(bih.page, 'Bih')]);
    const bytes = await firstScriptBytes(awa.page);
    assert.ok(bytes < MAX_FIRST_SCRIPT_BYTES, `the first script has ${bytes} bytes: see scripts/lib/laterModules.cjs`);
    await findByNumber(awa.page, number, 'Bih');
    await send(awa.page, 'Before');
    await bubble(awa.page, 'Before', ARRIVED).waitFor();
    await leaveChat(awa.page);
    // Both waits must end before the backend stops. The first is for the app's files, the second
    // for the chat list with the message. Without either, the offline start would have nothing to
    // show.
    await untilCached(awa.page);
    await untilListStored(awa.page, 'Before');
    await awa.page.close();
    await world.stopBackend();

    // Added to the context after the old page was closed, so it runs in the page that opens next
    // and again after its reload.
    await awa.context.addInitScript(noteEarlyNeed);
    await awa.openApp();
    await openChat(awa.page, 'Bih');
    assert.equal(await neededEarly(awa.page), false, 'the list needs a module that scripts/lib/laterModules.cjs names');
    await send(awa.page, 'Meanwhile');
    // After the reload the chat is the first screen. Unlike the chat list, it needs the deferred script immediately.
    await awa.page.reload();
    await bubble(awa.page, 'Before').waitFor();
    await bubble(awa.page, 'Meanwhile').waitFor();
    // This also checks the detector itself: if it never noticed the script, the earlier
    // expectation of `false` would prove nothing.
    assert.equal(await neededEarly(awa.page), true);
    assert.deepEqual(awa.alerts, []);
    // `goto` rejects when the network fails but resolves for a page from the cache. With the
    // backend stopped, a rejection therefore means that the worker didn't put the app in place of
    // the file.
    await assert.rejects(
      awa.page.goto(`${world.url}/storage/v1/object/sign/a/b`),
      'a file is never answered with the app',
    );
  }));

test('a server that does not answer delays no start, and then too other sites can open only the start page', () =>
  inWorld({}, async (world) => {
    const { context, page } = await world.person('Awa');
    await untilCached(page);
    for (const path of ['/', '/chats']) {
      const resume = world.pauseBackend();
      // "commit" returns as soon as the browser has accepted an answer. The tab must then appear
      // while the backend is still paused, which proves that nothing on the way to it waits for
      // the server.
      await page.goto(world.url + path, { waitUntil: 'commit' });
      await chatsTab(page).waitFor();
      resume();
      // An inline script runs at the moment it is added, so the flag would already exist in the
      // next line. It stays unset only if the policy of the page blocks the script, and the copy
      // from the cache must carry that policy too.
      const runsAll = await page.evaluate(() => {
        document.head.append(Object.assign(document.createElement('script'), { text: 'window.foreign = true' }));
        return 'foreign' in window;
      });
      assert.equal(runsAll, false, 'the page from the cache runs foreign scripts');
    }
    const elsewhere = 'http://elsewhere.test/';
    // The other site exists only in this route, which answers with one link for each path. A click
    // there starts a navigation that comes from another origin.
    await context.route(elsewhere, (route) =>
      route.fulfill({
        contentType: 'text/html',
        body: ['admin', 'link', 'settings/privacy'].map((path) => `<a href="${world.url}/${path}">${path}</a>`).join(),
      }),
    );
    for (const path of ['admin', 'link', 'settings/privacy']) {
      await page.goto(elsewhere);
      const resume = world.pauseBackend();
      // Without this option the click could wait for the navigation, which the paused backend may
      // hold up, and `resume` would come too late.
      await page.getByText(path).click({ noWaitAfter: true });
      // The server stays silent for two seconds after the click. Whatever has been opened by then
      // can finish loading once the backend resumes, and it must be the chat list, not the screen
      // that the link names.
      await page.waitForTimeout(2000);
      resume();
      await chatsTab(page).waitFor();
      assert.equal(new URL(page.url()).pathname, '/chats', path);
    }
  }));

/** Turns the built app in this folder into another build, which names all its files differently. */
function release(folder: string): void {
  // Reverses each hash of 32 hex digits, so one that starts with "12ab" then ends with "ba21".
  // Names and contents go through the same function, so references still match their files. The
  // characters around the hash are only looked at, not replaced.
  const rename = (text: string) =>
    text.replace(/(?<=[-.]|"id":")[0-9a-f]{32}(?=[."])/g, (hash) => [...hash].reverse().join(''));
  // The listing is complete before the first rename, so no file is visited twice. A second visit
  // would reverse its hash back to the old name.
  for (const path of readdirSync(folder, { recursive: true, encoding: 'utf8' })) {
    const [file, renamed] = [join(folder, path), join(folder, rename(path))];
    // The text is rewritten under the old name and only then is the file moved, since `file` no
    // longer exists after the rename. Other types are moved unread, because a round trip through
    // UTF-8 would damage binary data.
    if (/\.(js|html)$/.test(path)) writeFileSync(file, rename(readFileSync(file, 'utf8')));
    if (file !== renamed) renameSync(file, renamed);
  }
  // The policy of the page contains a hash of the script that was changed here.
  const page = join(folder, 'index.html');
  writeFileSync(page, readFileSync(page, 'utf8').replace(/<meta http-equiv[^>]*>/, ''));
}

test('the start after a release runs the new build, also offline, and the page of the old one keeps its files', async () => {
  const app = mkdtempSync(join(tmpdir(), 'ruzuvavi-release-'));
  // The test works on a copy, because `release` changes the files in place and other tests use the
  // same build.
  cpSync(builtApp(), app, { recursive: true, preserveTimestamps: true });
  const scripts = join(app, '_expo', 'static', 'js', 'web');
  await inWorld({ app }, async (world) => {
    const awa = await world.person('Awa');
    await awa.context.addInitScript(() => {
      Object.defineProperty(navigator, 'languages', { value: ['fr-CM'] });
    });
    // The first page has installed a worker too, for English. It may take over only now.
    const untilInstalled = () => {
      // The id is read anew on each call. After `release` it is therefore the id of the new build,
      // and the wait can't be satisfied by the cache of the old one.
      const [, id] = /"id":"(\w+)"/.exec(readFileSync(join(app, 'service-worker.js'), 'utf8'))!;
      return until('the worker of the newest build is installed', () =>
        awa.page.evaluate(async (cacheName) => {
          const { active, installing, waiting } = await navigator.serviceWorker.ready;
          // A worker that is still installing or waiting means that the change of builds isn't
          // over, even if an older one is active. The next line also demands the French worker and
          // a start page in the cache of exactly this build.
          const isDone = !installing && !waiting && active?.state === 'activated';
          return isDone && active.scriptURL.endsWith('fr') && !!(await caches.match('/', { cacheName }));
        }, `ruzuvavi.app ${id}`),
      );
    };
    // The name of the main script contains a hash that `release` changes, so it tells which build
    // a page runs.
    const build = () => awa.page.locator('script[src*="/entry-"]').getAttribute('src');
    const open = async () => {
      // The old page is closed first, because a waiting worker normally takes over only when no
      // page uses the old one any more.
      await awa.page.close();
      await awa.openApp();
      await awa.page.getByRole('tab', { name: /^Discussions/ }).waitFor();
      return build();
    };
    const old = await open();
    await untilInstalled();
    release(app);
    // One file that can't be loaded must not keep the others from being cached.
    const missing = readdirSync(scripts).find((name) => name.startsWith('CodeCamera'))!;
    // Moved out of the scripts folder, the file can't be found at its address while the new worker
    // fills its cache. `release` has already run, so this is its new name.
    renameSync(join(scripts, missing), join(app, missing));

    // The first start after the release still shows the old build from the cache. The new build is
    // fetched during this start and used from the next one on.
    assert.equal(await open(), old);
    // A reload would remove this mark. It is checked after the new worker is installed and the old
    // page has opened one more screen.
    await awa.page.evaluate(() => Object.assign(window, { isSamePage: true }));
    await untilInstalled();
    await awa.page.getByRole('tab', { name: 'Moi' }).click();
    await awa.page.getByText('Se déconnecter').waitFor();
    assert.ok(await awa.page.evaluate(() => 'isSamePage' in window), 'the page was reloaded');

    // The file returns before the next start, so that it can be added to the cache afterwards.
    renameSync(join(app, missing), join(scripts, missing));
    const next = await open();
    assert.notEqual(next, old);
    await until('the missing file is cached', () =>
      awa.page.evaluate(async (file) => !!(await caches.match(file)), `/_expo/static/js/web/${missing}`),
    );
    await world.stopBackend();
    assert.equal(await open(), next);
  });
  rmSync(app, { recursive: true });
});

test('a page whose first screen asks the server in vain for the rest of the app recovers by itself', () =>
  inWorld({}, async (world) => {
    const [awa, bih] = await Promise.all([world.person('Awa'), world.person('Bih')]);
    const { context, page } = awa;
    await findByNumber(page, bih.number, 'Bih');
    await send(page, 'Hello');
    await bubble(page, 'Hello', ARRIVED).waitFor();
    await untilCached(page);
    // The chat needs the file before the cache has answered.
    await context.addInitScript(() => {
      // Keeps the original with its receiver, since the next line replaces the method and a bare
      // call would fail.
      const match = caches.match.bind(caches);
      caches.match = (...about) => new Promise((answer) => setTimeout(() => answer(match(...about)), 2000));
    });
    // A route turns the browser's own cache off, and then synchronous requests bypass the service worker.
    let refused = 0;
    // Each request that reaches this route is counted and refused, so the page can't get the file
    // from the server and has to recover in another way.
    await context.route(/\/later-/, (route) => {
      refused++;
      return route.fulfill({ status: 404, body: 'Not found' });
    });
    await page.reload();
    await bubble(page, 'Hello').waitFor();
    // Without this check the test would also pass if the page had found the file at once and never
    // needed to recover.
    assert.ok(refused > 0, 'the page asked the server for nothing');
  }));

/** How much of the app's main script the browser had compiled before this start. */
async function compiledBefore({ context, page }: Person): Promise<number> {
  const tools = await context.newCDPSession(page);
  const sizes: number[] = [];
  // The listener is registered before tracing starts, because the events arrive in batches at any
  // time after that.
  tools.on('Tracing.dataCollected', ({ value }) => {
    for (const { name, args } of value as unknown as { name: string; args: { data?: Record<string, unknown> } }[]) {
      // The size is absent when the browser compiled the script without stored code, and then
      // counts as 0.
      const { url, consumedCacheSize = 0 } = args.data ?? {};
      if (name === 'v8.compile' && String(url).includes('/entry-')) sizes.push(Number(consumedCacheSize));
    }
  });
  await tools.send('Tracing.start', { categories: 'v8,devtools.timeline' });
  await page.reload();
  await chatsTab(page).waitFor();
  // The promise is created before tracing ends, otherwise the event could fire before anyone
  // listens. It comes after the last batch of data, so `sizes` is complete then.
  const isComplete = new Promise((resolve) => tools.once('Tracing.tracingComplete', resolve));
  await tools.send('Tracing.end');
  await isComplete;
  // The first entry belongs to the start itself. Without an entry the result is undefined, and the
  // comparison in the test fails.
  return sizes[0]!;
}

test('connections that fall silent in the middle of a file freeze nothing, and the app is compiled once', () =>
  inWorld({ network: NO_FAULTS }, async (world) => {
    world.setTrap({ answer: 'half', only: /later-/, times: 1 });
    const awa = await world.person('Awa');
    // The next screen is in that file.
    await button(awa.page, 'New chat').first().click();
    // The click has been made while the file is still incomplete. That the page answers this query
    // shows that it isn't frozen.
    assert.equal(await awa.page.locator('script[src*="/later-"]').count(), 0);
    world.setTrap({ answer: 'half', only: /CodeCamera/, times: 1 });
    // The first answer for the file of this screen stops halfway, so the long timeout leaves room
    // for another attempt.
    await button(awa.page, 'Chat with a phone number').waitFor({ timeout: 60_000 });
    await leaveChat(awa.page);
    await untilCached(awa.page);
    await until('the file is cached', () =>
      awa.page.evaluate(async () => {
        const [name] = await caches.keys();
        return (await (await caches.open(name!)).keys()).some(({ url }) => url.includes('CodeCamera'));
      }),
    );
    // More than a million means that the browser reused stored code for the main script instead of
    // compiling it again.
    assert.ok((await compiledBefore(awa)) > 1e6);
  }));

test('a lost request for the rest of the app is sent again, and until then the first screen works in any language', () =>
  inWorld({}, async (world) => {
    let asked = 0;
    const { page } = await world.phone({
      async before(page) {
        await page.addInitScript(() => Object.defineProperty(navigator, 'languages', { value: ['fr-CM'] }));
        // The first request gets neither an answer nor an error and stays open, like one lost on
        // the way. From the second on, requests go through.
        await page.route(/\/later-/, (route) => (++asked === 1 ? undefined : route.continue()));
      },
    });
    await button(page, 'Commencer').waitFor();
    await page.getByRole('radio', { name: 'English' }).click();
    // The second click comes while the next screen is still missing, and it must do no harm.
    await button(page, 'Get started').dblclick();
    // At most one request has been made so far, and that one was never answered. Everything up to
    // here therefore worked without the deferred file.
    assert.ok(asked < 2);
    await page.getByRole('textbox').waitFor();
    assert.equal(asked > 1, true);
  }));

test('a right click on a chat that comes before the rest of the app waits for it, and the page stays usable', () =>
  inWorld({ network: NO_FAULTS }, async (world) => {
    const [{ page }, bih] = await Promise.all([world.person('Awa'), world.person('Bih')]);
    await findByNumber(page, bih.number, 'Bih');
    await send(page, 'Hello');
    await leaveChat(page);
    await chatLine(page, 'Bih').getByText('Hello').waitFor();
    await untilListStored(page, 'Hello');
    await page.evaluate(async () => {
      // While it is being installed, the worker still adds files to the cache.
      await navigator.serviceWorker.ready;
      // Without the worker and its caches the deferred script can come only from the network,
      // where the trap below holds it back.
      await (await navigator.serviceWorker.getRegistration())?.unregister();
      for (const name of await caches.keys()) await caches.delete(name);
    });
    // With a route, the browser doesn't take the file from its own cache either.
    await page.route(/\/later-/, (route) => route.continue());
    // No number of times is given, so the trap stays until the call without arguments lifts it.
    world.setTrap({ answer: 'none', only: /\/later-/ });
    await page.reload();
    await chatLine(page, 'Bih').click({ button: 'right' });
    // A frozen page would not answer.
    assert.equal(await page.getByRole('dialog').count(), 0);
    world.setTrap();
    // There is no second click. The dialog can appear only because the first one was remembered
    // until the script arrived.
    await page.getByRole('dialog', { name: 'Bih' }).waitFor();
  }));

/** Keeps the app's scripts from running until the page calls `run`. */
function holdScripts() {
  // Holds the addresses in document order, which `run` has to keep.
  const held: string[] = [];
  new MutationObserver((changes) => {
    for (const node of changes.flatMap(({ addedNodes }) => [...addedNodes])) {
      // Only deferred scripts are held. Others run as usual, including an inline script that shows
      // the stored list.
      if (!(node instanceof HTMLScriptElement) || !node.defer) continue;
      held.push(node.src);
      node.remove();
    }
  }).observe(document, { childList: true, subtree: true });
  // Scripts added by code run in order of arrival by default. With `async: false` they run in the
  // order in which they were added, as deferred scripts do.
  const run = () => {
    for (const src of held)
      document.head.append(Object.assign(document.createElement('script'), { src, async: false }));
  };
  Object.assign(window, { run });
}

test('the list of chats is on the screen before the scripts run, but only where it would look the same', () =>
  inWorld({}, async (world) => {
    const [awa, bih] = await Promise.all([world.person('Awa'), world.person('Bih')]);
    await findByNumber(bih.page, awa.number, 'Awa');
    await send(bih.page, 'Hello');
    const { context, page } = awa;
    await chatLine(page, 'Bih').getByText('Hello').waitFor();
    // The position is noted now, because the early list in the next page offers no elements that a
    // locator could find by role.
    const row = (await chatLine(page, 'Bih').boundingBox())!;
    const isStored = (page: Page) => page.evaluate(() => 'ruzuvavi.lastLook' in localStorage);
    const untilStored = (page: Page) => page.waitForFunction(() => 'ruzuvavi.lastLook' in localStorage);
    const list = await page.screenshot();
    // The screenshot changes the page for a moment.
    await page.waitForTimeout(1000);
    await untilStored(page);
    await page.close();

    // Opens another page of the same context, which shares the stored data, with the app's scripts
    // held back. `change` must come before `goto`, since it decides what the page sees at its
    // start. Waiting for the fonts makes the screenshots comparable.
    const start = async (change?: (page: Page) => Promise<void>) => {
      const page = await context.newPage();
      await page.addInitScript(holdScripts);
      await change?.(page);
      await page.goto(world.url);
      await page.evaluate(() => document.fonts.ready.then(() => {}));
      return page;
    };
    // Each change would make the stored list look wrong: other colours, another width or another
    // language. In these cases it must not be shown at all.
    for (const change of [
      (page: Page) => page.emulateMedia({ colorScheme: 'dark' }),
      (page: Page) => page.setViewportSize({ width: 360, height: 640 }),
      (page: Page) => page.addInitScript(() => Object.defineProperty(navigator, 'languages', { value: ['fr-CM'] })),
    ]) {
      const other = await start(async (page) => void (await change(page)));
      assert.equal(await other.locator('#lastLook').count(), 0, String(change));
      await other.close();
    }

    const next = await start();
    // Compares the image files byte by byte, so a single different pixel fails.
    assert.ok((await next.screenshot()).equals(list), 'the list looks different');
    // The early list is only a picture of the real one. An empty snapshot shows that screen
    // readers don't announce it.
    assert.equal(await next.locator('body').ariaSnapshot(), '');
    // The click lands on Bih's row before any held script has run. The chat must still open once
    // they do, so the click may not get lost.
    await next.mouse.click(row.x + row.width / 2, row.y + row.height / 2);
    await next.evaluate('run()');
    await bubble(next, 'Hello').waitFor();
    assert.equal(await isStored(next), false, 'the list is stored while another screen is open');
  }));

test('a browser that blocks the data of sites gets told what to allow, instead of an empty page', () =>
  inWorld({}, async (world) => {
    const { page } = await world.phone({
      async before(page) {
        await page.addInitScript(() => {
          // The getter throws on the mere access to `localStorage`, before any method is called.
          // Code that guards only `getItem` would still fail.
          Object.defineProperty(window, 'localStorage', {
            get() {
              throw new DOMException('Access is denied for this document.', 'SecurityError');
            },
          });
        });
      },
    });
    await page.getByText(/^Your browser blocks this site's data/).waitFor();
  }));
