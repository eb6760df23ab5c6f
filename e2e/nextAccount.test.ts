import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { pageScript } from '../tests/pageScript.ts';
import type * as Leftovers from './leftovers.page.ts';
import { openQuietPage } from './screen.ts';
import { signOut, signUp } from './steps.ts';
import { foundTown, type Town } from './town.ts';
import { inWorld, noteErrors, type World } from './world.ts';

declare const facilities: typeof Leftovers;

/** Where Awa finds something of her own, and words that stand there and nowhere where everybody may look. */
const placesOf = (town: Town): [address: string, words?: string][] => [
  ['chats', 'Choir'],
  ['archived', 'Training is at five'],
  ['starred', 'Did the bus leave on time?'],
  ['me', 'Awa Ngono'],
  ['stickers', 'Faces'],
  [`chat/${town.chat}`, 'Twenty minutes late'],
  [`chat/${town.group}`, 'Who is coming on Sunday?'],
  [`group/${town.group}`, 'Market women'],
  [`status/${town.bih.id}`, 'Fresh from the sea'],
  [`order/${town.sold}`, 'Rue Joffre'],
  ...[`media/${town.chat}`, `community/${town.community}`, `broadcast/${town.list}`, `tontine/${town.tid}`].map(only),
  ...[`contact/${town.cam.id}?conv=${town.chat}`].map(only),
  ...[`stickers/${town.pack}`, `admin/market-chat?conv=${town.marketChat}`, 'admin/users', 'locked-chats'].map(only),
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

/** What stays for whoever signs in again, under the account's name or sealed, and what belongs to the device. */
const KEPT = [
  /^items ruzuvavi\.acct\./, // Lists and choices that wait for their owner.
  /^items ruzuvavi\.(e2e|pw|support)\b/, // Keys, and the password of the device.
  /^values ruzuvavi\.e2e\./, // Whose keys were seen, so that another one is noticed.
  /^items ruzuvavi\.quickRepliesSynced$/, // Whose they were.
  /^items ruzuvavi\.marketConvs$/, // Ids of chats with shops.
  /^items ruzuvavi\.stickerPacks\.v1$/, // Shown to its owner only.
  /^values ruzuvavi\.avatarUrls$/, // Links to faces, by paths that only those learn who may see them.
];

/** Typed addresses lead only to links, so the app is told to move as the browser's own history does it. */
const goTo = (page: Page, address: string) =>
  page.evaluate((to) => {
    history.pushState({ id: 'earlier' }, '', to);
    dispatchEvent(new PopStateEvent('popstate', { state: history.state }));
  }, `/${address}`);

/** Waits until the page has asked for nothing in a while. */
function restOf(page: Page) {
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
  await openQuietPage(beside, world.url);
  await beside.addScriptTag({ content: await pageScript('e2e/leftovers.page.ts') });
  const found = await beside.evaluate(() => facilities.leftovers());
  await beside.close();
  return found;
}

test('whoever signs in next on a phone finds nothing of the one before', { timeout: 600_000 }, () =>
  inWorld({}, async (world) => {
    const town = await foundTown(world);
    const context = town.awa.page.context();
    await town.awa.page.close();
    const errors: string[] = [];
    const page = await context.newPage();
    noteErrors(page, errors);
    await page.goto(world.url);
    await page.waitForURL(/\/chats/);
    const places = placesOf(town);
    const rest = restOf(page);
    for (const [address, words] of places) {
      await goTo(page, address);
      await (words ? page.getByText(words).filter({ visible: true }).first().waitFor() : rest());
    }
    // Not sent, and found again in the chat.
    const draft = 'Half a thought';
    await goTo(page, `chat/${town.chat}`);
    await page.getByRole('textbox', { name: 'Message', exact: true }).fill(draft);
    await goTo(page, 'chats');
    await page.getByText(draft).first().waitFor();
    const ids = JSON.stringify({ ...town, awa: town.awa.id, bih: town.bih.id, cam: town.cam.id }).match(UUID)!;
    const words = [draft, ...places.flatMap(([, words]) => words ?? [])];
    const traces = [...words, ...ids, town.cam.name, town.awa.phone.slice(4), town.cam.phone.slice(4)];
    // Dates and flags may lie under the account's name.
    const tracesIn = (place: string, text: string) =>
      traces.filter((trace) => `${place.replace(town.awa.id, '')} ${text}`.includes(trace));
    const before = await leftoversOf(world, page);
    assert.ok(before.filter(([place, text]) => tracesIn(place, text).length > 0).length > 20);

    await signOut(page);
    const left = await leftoversOf(world, page);
    const unwanted = left
      .filter(([place]) => !KEPT.some((kept) => kept.test(place)))
      .flatMap(([place, text]) => tracesIn(place, text).map((trace) => `${place}: ${trace}`));
    assert.deepEqual(unwanted, []);

    // In the same page, which may still have things in memory.
    await signUp(page, 'Dan');
    const seen: string[] = [];
    for (const [address] of places) {
      await goTo(page, address);
      await rest();
      const text = await page.locator('body').innerText();
      seen.push(...words.filter((word) => text.includes(word)).map((word) => `${address}: ${word}`));
    }
    assert.deepEqual(seen, []);
    assert.deepEqual(errors, []);
  }),
);
