/** Notifications, offline start and service worker of the web app. */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { ARRIVED, bubble, chatLine, findByNumber, leaveChat, openChat, send, signOut, signUp } from './steps.ts';
import { inWorld } from './world.ts';

const shown = (page: Page) =>
  page.evaluate(async () => {
    const worker = await navigator.serviceWorker.ready;
    const all = await navigator.locks.request('ruzuvavi.notices', () => worker.getNotifications());
    return all.map(({ title, body }) => `${title}: ${body}`);
  });

async function expectShown(page: Page, expected: readonly string[]): Promise<void> {
  const until = Date.now() + 15_000;
  while (String(await shown(page)) !== String(expected) && Date.now() < until) await page.waitForTimeout(50);
  assert.deepEqual(await shown(page), expected);
}

test('notifications appear for every chat except the open one and open their chat, and typed addresses do not link devices', () =>
  inWorld({}, async (world) => {
    const [awa, bih, cyr] = await Promise.all([world.phone(), world.phone(), world.phone()]);
    const { page } = awa;
    await awa.context.grantPermissions(['notifications']);
    const [number] = await Promise.all([signUp(page, 'Awa'), signUp(bih.page, 'Bih'), signUp(cyr.page, 'Cyr')]);
    await Promise.all([bih, cyr].map((other) => findByNumber(other.page, number, 'Awa')));
    await send(bih.page, 'Hello');
    await expectShown(page, ['Bih: Hello']);

    await openChat(page, 'Bih');
    await page.reload();
    await send(bih.page, 'On the screen');
    await bubble(page, 'On the screen').waitFor();
    await send(cyr.page, 'Elsewhere');
    await expectShown(page, ['Cyr: Elsewhere']);

    // Browsers focus a window only after a real tap, so this ignores the error. The rest of the handler still runs.
    await awa.context
      .serviceWorkers()[0]!
      .evaluate('registration.getNotifications().then(([one]) => open(one)).catch(() => {})');
    await bubble(page, 'Elsewhere').waitFor();
    await send(bih.page, 'The chat that the page was loaded with');
    await expectShown(page, ['Bih: The chat that the page was loaded with']);

    // Not a valid link: it could trick the user into linking an attacker's computer.
    await page.goto(`${world.url}/link-device?qr=theirs`);
    await chatLine(page, 'Bih').waitFor();
    await signOut(page);
    await expectShown(page, []);
    assert.deepEqual(awa.errors, []);
  }));

/** Detects when the deferred script must load before the first render, which slows down the start. */
function noteEarlyNeed() {
  new MutationObserver((changes) => {
    const added = changes.flatMap(({ addedNodes }) => [...addedNodes]);
    const isRead = added.some(
      (node) => node instanceof HTMLScriptElement && (node.text.startsWith('__d(') || node.src.includes('/later-')),
    );
    if (isRead && !document.getElementById('root')?.textContent) Object.assign(window, { neededEarly: true });
  }).observe(document, { childList: true, subtree: true });
}
const neededEarly = (page: Page) => page.evaluate(() => 'neededEarly' in window);

/** Reading the first script delays every start. What the first screen doesn't need belongs into the deferred script. */
const MAX_FIRST_SCRIPT_BYTES = 1_380_000;
const firstScriptBytes = (page: Page) =>
  page.evaluate(async () => {
    const { src } = document.querySelector<HTMLScriptElement>('script[src*="/entry-"]')!;
    return (await (await fetch(src)).arrayBuffer()).byteLength;
  });

test('without a connection to the server the app starts, shows its chats and accepts a message', () =>
  inWorld({}, async (world) => {
    const [awa, bih] = await Promise.all([world.phone(), world.phone()]);
    const [, number] = await Promise.all([signUp(awa.page, 'Awa'), signUp(bih.page, 'Bih')]);
    const bytes = await firstScriptBytes(awa.page);
    assert.ok(bytes < MAX_FIRST_SCRIPT_BYTES, `the first script has ${bytes} bytes: see scripts/lib/laterModules.cjs`);
    await findByNumber(awa.page, number, 'Bih');
    await send(awa.page, 'Before');
    await bubble(awa.page, 'Before', ARRIVED).waitFor();
    await leaveChat(awa.page);
    await awa.page.evaluate(() => navigator.serviceWorker.ready.then(() => {}));
    // The chat list is written to storage with a short delay.
    await awa.page.waitForTimeout(1000);
    await awa.page.close();
    await world.stopBackend();

    await awa.context.addInitScript(noteEarlyNeed);
    await awa.openApp();
    await openChat(awa.page, 'Bih');
    assert.equal(await neededEarly(awa.page), false, 'the list needs a module that scripts/lib/laterModules.cjs names');
    await send(awa.page, 'Meanwhile');
    // After the reload the chat is the first screen. Unlike the chat list, it needs the deferred script immediately.
    await awa.page.reload();
    await bubble(awa.page, 'Before').waitFor();
    await bubble(awa.page, 'Meanwhile').waitFor();
    assert.equal(await neededEarly(awa.page), true);
    assert.deepEqual(awa.alerts, []);
    await assert.rejects(
      awa.page.goto(`${world.url}/storage/v1/object/sign/a/b`),
      'a file is never answered with the app',
    );
  }));
