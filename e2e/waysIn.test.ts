/*
 * Lets Awa, Ben and the newcomer Cleo find each other by scanned code, by link, by typed code, by
 * invite and by distance. The camera and the positions are simulated in the browser, while the age
 * of the accounts is changed in the database itself. That change stops the backend, so it happens
 * before anything else and only touches the accounts that exist by then. The later sections carry
 * on from the screens on which the earlier ones ended.
 */
import assert from 'node:assert/strict';
import { join } from 'node:path';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { openDatabase } from '../backend/db/open.ts';
import { NO_FAULTS } from './badNetwork.ts';
import { press } from './screen.ts';
import { chatsTab, signUp, waitForChat } from './steps.ts';
import { inWorld, type Phone, type World } from './world.ts';

/**
 * Screens that are hidden can hold the same words, so only visible matches count, and the first is
 * taken if there are several.
 */
const text = (page: Page, words: string | RegExp) => page.getByText(words).filter({ visible: true }).first();
const tab = (page: Page, name: string) => page.getByRole('tab', { name }).click();

/** A proxy without faults. It keeps the backend's address stable across restarts. */

/** "People nearby" requires accounts that are at least a day old. */
async function makeOlder(world: World): Promise<void> {
  // The database folder is opened directly, so the backend has to let go of it first. In the same
  // way, the connection is closed before the backend starts again.
  await world.stopBackend();
  const database = await openDatabase({ folder: join(world.data, 'db') });
  // Moves every profile back by two days, well past the limit of one. Cleo signs up later and
  // stays too new, so she takes no part in "People nearby".
  await database.asOwner(`update public.profiles set created_at = created_at - interval '2 days'`);
  await database.close();
  await world.restart();
}

/** Shows this picture to the fake camera from now on. */
const holdBefore = (page: Page, picture: Buffer) =>
  page.evaluate(async (png) => {
    // This part runs inside the page, which can't receive a Buffer, so the picture arrives as
    // base64 text. It must be decoded before it can be drawn.
    const image = new Image();
    image.src = `data:image/png;base64,${png}`;
    await image.decode();
    const canvas = Object.assign(document.createElement('canvas'), { width: 640, height: 480 });
    const brush = canvas.getContext('2d')!;
    // The canvas is painted again and again because a captured stream gets new frames only when
    // something is drawn. The code is centred: 170 + 300 + 170 is 640 across, and 90 + 300 + 90 is
    // 480 down. The white around it helps the scanner find its edges.
    setInterval(() => {
      brush.fillStyle = '#FFFFFF';
      brush.fillRect(0, 0, 640, 480);
      brush.drawImage(image, 170, 90, 300, 300);
    }, 100);
    // The replacement lives only in the loaded page. After a reload the picture would have to be
    // shown again, so this belongs right before the scan.
    navigator.mediaDevices.getUserMedia = async () => canvas.captureStream(10);
  }, picture.toString('base64'));

/** Makes the person visible to people nearby for an hour. */
async function showNearby({ page, context }: Phone, latitude: number): Promise<void> {
  // The position has to be set before the press, which makes the app use it. All share one
  // longitude, so the distance depends on the latitude alone.
  await context.setGeolocation({ latitude, longitude: 9.7 });
  await press(page, 'Show me for 1 hour');
  await text(page, /^Visible to people nearby until/).waitFor();
}

test('people find each other by QR code, by link and through "People nearby"', { timeout: 300_000 }, () =>
  inWorld({ network: NO_FAULTS }, async (world) => {
    const allows = ['camera', 'geolocation'];
    const [awa, ben] = await Promise.all([world.person('Awa', { allows }), world.person('Ben', { allows })]);
    await makeOlder(world);

    // Awa scans Ben's QR code.
    await tab(ben.page, 'Me');
    await press(ben.page, 'My QR code');
    // The picture's name contains the link, which proves that it is Ben's code before it is
    // photographed.
    const code = ben.page.getByRole('img', { name: `/u/237${ben.number}` });
    await holdBefore(awa.page, await code.screenshot());
    await press(awa.page, 'Scan QR code');
    await text(awa.page, 'Open a chat with Ben?').waitFor();
    await press(awa.page, 'Message');
    await waitForChat(awa.page, 'Ben');
    await press(awa.page, 'Back');
    await chatsTab(awa.page).waitFor();

    // A link still opens after the visitor has signed up.
    const guest = await world.phone({ at: `${world.url}/u/+237${ben.number}` });
    await text(guest.page, /^Sign in to Ruzuvavi first/).waitFor();
    await press(guest.page, 'Get started');
    await signUp(guest.page, 'Cleo', text(guest.page, 'Open a chat with Ben?'));

    // Without a camera the visitor can type the code.
    const type = async (code: string) => {
      await guest.page.getByRole('textbox', { name: 'Invite code' }).fill(code);
      await press(guest.page, 'Continue');
    };
    await press(guest.page, 'Cancel');
    await press(guest.page, 'Scan QR code');
    await text(guest.page, 'Permission needed').waitFor();
    await press(guest.page, 'Cancel');
    await type('https://elsewhere.example/menu');
    await text(guest.page, "This isn't a Ruzuvavi code.").waitFor();
    await press(guest.page, 'Close');
    await type(`ruzuvavi://u/237${ben.number}`);
    await text(guest.page, 'Open a chat with Ben?').waitFor();

    // An invite code works only once, and not for its owner.
    await press(ben.page, 'Back');
    await press(ben.page, /^Invite and earn/);
    const own = (await ben.page.getByLabel(/^Your invite code: /).textContent())!;
    const enter = async (page: Page, invite: string) => {
      await page.getByRole('textbox', { name: 'Enter the invite code' }).fill(invite);
      await press(page, 'Apply the code');
    };
    // Typed in small letters, the code must still be recognised as Ben's own, so case makes no
    // difference.
    await enter(ben.page, own.toLowerCase());
    await text(ben.page, "You can't use your own code.").waitFor();
    await tab(awa.page, 'Me');
    await press(awa.page, /^Invite and earn/);
    await enter(awa.page, own);
    await text(awa.page, 'You were invited by Ben.').waitFor();
    // Leaves the screen and opens it again, so that the number of invited people is fetched after
    // Awa has used the code.
    await press(ben.page, 'Back');
    await press(ben.page, /^Invite and earn/);
    await text(ben.page, '1 person invited').waitFor();

    for (const { page } of [awa, ben]) {
      await press(page, 'Back');
      await press(page, /^People nearby/);
      await page.getByRole('checkbox', { name: 'I am 18 or older' }).click();
      await press(page, 'Turn on People nearby');
      await text(page, 'You are not visible now').waitFor();
    }
    await showNearby(ben, 4.05);
    await text(ben.page, /^Nobody nearby is visible/).waitFor();
    // From 4.05 to 4.08 is 0.03 degrees of latitude, at about 111 km each, so roughly 3.3 km. That
    // belongs to "2 to 5 km", and the patterns below accept the step beneath it as well.
    await showNearby(awa, 4.08);
    const seenBen = awa.page.getByRole('img', { name: /^Ben, (1 to 2|2 to 5) km$/ });
    await seenBen.waitFor();
    // Ben's list was made while Awa was still invisible, so he has to look again. Awa became
    // visible after him and finds him at once.
    await press(ben.page, 'Look again');
    const seenAwa = ben.page.getByRole('img', { name: /^Awa, (1 to 2|2 to 5) km$/ });
    await seenAwa.waitFor();

    await press(ben.page, 'Stop now');
    await text(ben.page, 'You are not visible now').waitFor();
    await press(awa.page, 'Look again');
    await seenBen.waitFor({ state: 'detached' });
    // Awa's hour is still running, so Ben sees her as soon as he is visible again, without another
    // look.
    await showNearby(ben, 4.05);
    await seenAwa.waitFor();
    await press(ben.page, 'More options for Awa');
    await press(ben.page, /^Hide me from this person/);
    await press(ben.page, 'Hide me from this person');
    // Hiding works in both directions: Awa disappears from Ben's list, and her next look tells her
    // only that nobody is visible.
    await seenAwa.waitFor({ state: 'detached' });
    await press(awa.page, 'Look again');
    await text(awa.page, /^Nobody nearby is visible/).waitFor();

    // Team members enter their code at an address that no screen links to.
    await awa.page.goto(`${world.url}/admin`);
    await awa.page.getByRole('textbox', { name: 'Join the team' }).waitFor();

    assert.deepEqual([...awa.errors, ...ben.errors, ...guest.errors], []);
  }),
);
