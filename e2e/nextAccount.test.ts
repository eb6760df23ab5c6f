import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { pageScript } from '../tests/pageScript.ts';
import type * as Leftovers from './leftovers.page.ts';
import { button, fill, goTo, openBlankPage } from './screen.ts';
import { signOut, signUp } from './steps.ts';
import { createTestData, type TestData } from './testData.ts';
import { inWorld, noteErrors, type World } from './world.ts';

declare const facilities: typeof Leftovers;

/** Screens that show Awa's private data, with texts that appear only there and in no public place. */
const placesOf = (data: TestData): [address: string, words?: string][] => [
  ['chats', 'Choir'],
  ['archived', 'Training is at five'],
  ['starred', 'Did the bus leave on time?'],
  ['me', 'Awa Ngono'],
  ['stickers', 'Faces'],
  [`chat/${data.chat}`, 'Twenty minutes late'],
  [`chat/${data.group}`, 'Who is coming on Sunday?'],
  [`group/${data.group}`, 'Market women'],
  [`status/${data.bih.id}`, 'Fresh from the sea'],
  [`order/${data.sold}`, 'Rue Joffre'],
  ...[`media/${data.chat}`, `community/${data.community}`, `broadcast/${data.list}`, `tontine/${data.tid}`].map(only),
  ...[`contact/${data.cam.id}?conv=${data.chat}`].map(only),
  ...[`stickers/${data.pack}`, `admin/market-chat?conv=${data.marketChat}`, 'admin/users', 'locked-chats'].map(only),
  ...['contacts', 'new-chat', 'calls', 'find/photos', 'communities', 'broadcast', 'discover', 'status/privacy'].map(
    only,
  ),
  ...['wallet', 'wallet/orders', 'tontine', 'business/shop', 'business/replies', 'desk-orders', 'desk-products'].map(
    only,
  ),
  ...['ai', 'notes', 'profile-edit', 'my-qr', 'invite', 'settings/privacy', 'settings/blocked', 'settings/devices'].map(
    only,
  ),
];
const only = (address: string): [string] => [address];

const UUID = /[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}/g;

/**
 * Data that may stay on the device after signing out: encrypted or bound to the account, or about the device itself.
 */
const KEPT = [
  /^items ruzuvavi\.acct\./, // Lists and settings for the account's next sign-in.
  /^items ruzuvavi\.pw\./, // In test mode, only the device's password opens the account again.
  /^values ruzuvavi\.e2e\.(?!.*newReaders)/, // Known public keys, needed to detect a changed one.
  /^items ruzuvavi\.quickRepliesSynced$/, // ID of the account that synced last.
  /^items ruzuvavi\.marketConvs$/, // IDs of chats with shops.
  /^items ruzuvavi\.stickerPacks\.v1$/, // The app shows them only to their owner.
  /^values ruzuvavi\.avatarUrls$/, // Links to profile photos. Their paths are known only to people who may see them.
];

/** Returns a function that waits until the page has sent no requests for a while. */
function idleWaiter(page: Page) {
  let [open, last] = [0, 0];
  const count = (change: number) => () => {
    open += change;
    last = Date.now();
  };
  page.on('request', count(1)).on('requestfinished', count(-1)).on('requestfailed', count(-1));
  return async () => {
    last = Date.now();
    const end = last + 5000;
    while (Date.now() < end && (open > 0 || Date.now() < last + 300)) await page.waitForTimeout(50);
  };
}

async function leftoversOf(world: World, page: Page) {
  const beside = await page.context().newPage();
  await openBlankPage(beside, world.url);
  await beside.addScriptTag({ content: await pageScript('e2e/leftovers.page.ts') });
  const found = await beside.evaluate(() => facilities.leftovers());
  await beside.close();
  return found;
}

test('the next account on a phone finds no data of the previous one', { timeout: 600_000 }, () =>
  inWorld({}, async (world) => {
    const data = await createTestData(world);
    const context = data.awa.page.context();
    await data.awa.page.close();
    const errors: string[] = [];
    const page = await context.newPage();
    noteErrors(page, errors);
    await page.goto(world.url);
    await page.getByRole('tab', { name: 'Me' }).click();
    await button(page, /^Encryption/).click();
    await button(page, /^No backup code yet/).click();
    for (const name of ['Backup code', 'Backup code again']) await fill(page, name, 'plantains at noon');
    await button(page, 'Save').click();
    await page.getByText('Backup code saved.').waitFor();
    await page.goto(world.url);
    await page.waitForURL(/\/chats/);
    const places = placesOf(data);
    const rest = idleWaiter(page);
    for (const [address, words] of places) {
      await goTo(page, `/${address}`);
      await (words ? page.getByText(words).filter({ visible: true }).first().waitFor() : rest());
    }
    // An unsent draft, which the chat list shows.
    const draft = 'Half a thought';
    await goTo(page, `/chat/${data.chat}`);
    await page.getByRole('textbox', { name: 'Message', exact: true }).fill(draft);
    await goTo(page, '/chats');
    await page.getByText(draft).first().waitFor();
    await page.getByText(draft).first().click();
    await button(page, 'More options').click();
    const download = page.waitForEvent('download');
    await page.getByText('Export chat', { exact: true }).click();
    await download;
    await goTo(page, '/chats');
    await page.getByText(draft).first().waitFor();
    const ids = JSON.stringify({ ...data, awa: data.awa.id, bih: data.bih.id, cam: data.cam.id }).match(UUID)!;
    const words = [draft, ...places.flatMap(([, words]) => words ?? [])];
    const traces = [...words, ...ids, data.cam.name, data.awa.phone.slice(4), data.cam.phone.slice(4)];
    // Dates and flags may be stored under the account's ID.
    const tracesIn = (place: string, text: string) =>
      traces.filter((trace) => `${place.replace(data.awa.id, '')} ${text}`.includes(trace));
    const before = await leftoversOf(world, page);
    assert.ok(before.filter(([place, text]) => tracesIn(place, text).length > 0).length > 20);

    await signOut(page);
    const left = await leftoversOf(world, page);
    const unwanted = left
      .filter(([place]) => !KEPT.some((kept) => kept.test(place)))
      .flatMap(([place, text]) => tracesIn(place, text).map((trace) => `${place}: ${trace}`));
    assert.deepEqual(unwanted, []);
    // The backup code brings the private keys back, also the team's, which its members keep as a code.
    const keys = /^items ruzuvavi\.(e2e\.(?!skip|published)|support)/;
    assert.deepEqual(
      [before, left].map((found) => found.filter(([place]) => keys.test(place)).length > 0),
      [true, false],
    );

    // The same page without a reload, because data may also be left in memory.
    await signUp(page, 'Dan');
    const seen: string[] = [];
    for (const [address] of places) {
      await goTo(page, `/${address}`);
      await rest();
      const text = await page.locator('body').innerText();
      seen.push(...words.filter((word) => text.includes(word)).map((word) => `${address}: ${word}`));
    }
    assert.deepEqual(seen, []);
    assert.deepEqual(errors, []);
  }),
);
