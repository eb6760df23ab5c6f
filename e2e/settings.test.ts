/*
 * Changes settings through the screens and checks what remains of them: for another user, after a
 * reload, and when the backend refuses. Each test starts its own world and signs up new phones in
 * it. A change that must reach the backend goes through `change`, which waits for the answer,
 * because the screen alone proves nothing about what is stored. Each test ends by checking that
 * the phones it used collected no errors.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Locator, Page } from 'playwright-core';
import { field } from './screen.ts';
import { returnTo, send, signUp } from './steps.ts';
import { inWorld } from './world.ts';

/**
 * Matches part of the name in any case, so strings can fit several buttons. The patterns starting
 * with ^ tie the match to the start of a label that goes on with a value.
 */
const row = (page: Page, name: string | RegExp) => page.getByRole('button', { name });
/**
 * Without `checked` it finds the switch in either state. With it, waiting for the switch also
 * waits for that state.
 */
const toggle = (page: Page, name: RegExp, checked?: boolean) => page.getByRole('switch', { name, checked });

/** Presses what changes a setting, and waits until the backend has it. The screen shows the change before. */
const change = (page: Page, setting: Locator) =>
  Promise.all([
    page.waitForResponse((answer) => answer.request().method() === 'PATCH' && /\/profiles/.test(answer.url())),
    setting.click(),
  ]);

/** A photo of one colour. */
const drawPhoto = (page: Page) =>
  page.evaluate(async () => {
    const canvas = new OffscreenCanvas(600, 400);
    const pen = canvas.getContext('2d')!;
    pen.fillStyle = 'rgb(20, 140, 90)';
    pen.fillRect(0, 0, 600, 400);
    // A Blob cannot be handed from the page to the test, but an array of numbers can. The caller
    // turns it back into a Buffer.
    return [...new Uint8Array(await (await canvas.convertToBlob({ type: 'image/jpeg' })).arrayBuffer())];
  });

test('others see a user’s name, photo, about text and username as the privacy settings allow', () =>
  inWorld({}, async (world) => {
    const [awa, ben] = await Promise.all([world.phone(), world.phone()]);
    // Awa signs up under a slightly different name, so finding "Awa Ngo" later proves that the
    // edit arrived.
    await Promise.all([signUp(awa.page, 'Awaa'), signUp(ben.page, 'Ben')]);

    const { page } = awa;
    await row(page, /^Get started/).click();
    await page.getByRole('checkbox', { name: 'Add your photo' }).click();
    await field(page, 'Your name').fill('Awa Ngo');
    await page.getByRole('radio', { name: 'At work' }).click();
    // The @, the spaces and the capitals are dropped: Ben finds her below as awango237.
    await field(page, 'Username').fill('@Awa Ngo 237');
    const photo = Buffer.from(await drawPhoto(page));
    await row(page, 'Profile photo').click();
    // Listens before the press, as the event would otherwise be over before anyone waits for it.
    const choosing = page.waitForEvent('filechooser');
    await row(page, 'Choose from gallery').click();
    await (await choosing).setFiles({ name: 'me.jpg', mimeType: 'image/jpeg', buffer: photo });
    // The preview shows that the photo has been taken in. Saving earlier could leave it out.
    await row(page, 'Profile photo').locator('img').waitFor();
    await row(page, 'Save').click();
    await row(page, /^Get started 1 of/).waitFor();

    await row(ben.page, 'New chat').first().click();
    await row(ben.page, 'Chat with a phone number').click();
    await row(ben.page, 'Search by @username instead').click();
    await field(ben.page, 'Username').fill('awango237');
    await row(ben.page, 'Find').click();
    await ben.page.getByText('Awa Ngo', { exact: true }).waitFor();
    await row(ben.page, 'Send a message').click();
    await send(ben.page, 'Hello');
    await row(ben.page, /^Awa Ngo/).click();
    await ben.page.getByText('At work').waitFor();
    // It is enough that the image is in the page; it need not be visible.
    await ben.page.locator('img').first().waitFor({ state: 'attached' });

    await page.getByRole('tab', { name: 'Me' }).click();
    await row(page, /^Privacy/).click();
    for (const name of [/^Profile photo/, /^About/]) {
      await row(page, name).click();
      await change(page, page.getByRole('radio', { name: 'Nobody' }));
      // Joins the pattern's text with the new value: /^About/ becomes /^About.*Nobody/.
      await row(page, new RegExp(`${name.source}.*Nobody`)).waitFor();
    }
    await ben.page.reload();
    // This comes first because it needs a loaded profile. The check for missing text below would
    // also pass on a page that is still empty.
    await ben.page.getByRole('button', { name: 'Profile photo', disabled: true }).waitFor();
    await ben.page.getByText('At work').waitFor({ state: 'detached' });
    assert.deepEqual([...awa.errors, ...ben.errors], []);
  }));

test('switches keep their state after a restart, and a refused change is undone with an alert', () =>
  inWorld({}, async (world) => {
    const { page, alerts, context, errors } = await world.phone();
    await signUp(page, 'Awa');
    await returnTo(page, '/settings/extras');
    // This switch starts on, so the press turns it off, which is what the check after the reload
    // expects.
    await toggle(page, /^Shop opening hours/).click();
    await returnTo(page, '/settings/notifications');
    await toggle(page, /^Quiet hours/).click();
    await row(page, /^From 22:00/).click();
    await page.getByRole('radio', { name: '20:00' }).click();
    await row(page, /^From 20:00/).waitFor();
    await returnTo(page, '/settings/privacy');
    // Read receipts go from on to off, and hiding goes from off to on. Both must be stored before
    // the reload.
    await change(page, toggle(page, /^Read receipts/));
    await change(page, toggle(page, /^Hide when I'm online/));

    await page.reload();
    await toggle(page, /^Read receipts/, false).waitFor();
    await toggle(page, /^Hide when I'm online/, true).waitFor();
    await returnTo(page, '/settings/notifications');
    await row(page, /^From 20:00/).waitFor();
    await returnTo(page, '/settings/extras');
    await toggle(page, /^Shop opening hours/, false).waitFor();

    await returnTo(page, '/settings/privacy');
    await toggle(page, /^Read receipts/, false).waitFor();
    // From here every request for profiles fails, whatever its method, in all pages of this
    // context.
    await context.route(/rest\/v1\/profiles/, (route) => route.fulfill({ status: 500, body: '{}' }));
    await toggle(page, /^Read receipts/).click();
    await row(page, 'OK').click();
    // The press had turned the switch on, so finding it off again shows that the change was
    // undone.
    await toggle(page, /^Read receipts/, false).waitFor();
    // Exactly one alert in the whole test means that the accepted changes raised none.
    assert.deepEqual([alerts.length, errors], [1, []]);
  }));

test('a visitor can read the terms in French before signing up, and the help page links to them', () =>
  inWorld({}, async (world) => {
    const { page, errors } = await world.phone();
    // The language is chosen before there is an account, and the labels that follow are French.
    await page.getByRole('radio', { name: 'Français' }).click();
    await page.getByRole('link', { name: "Conditions d'utilisation" }).click();
    await page.getByRole('heading', { name: /^17\. Contact/ }).waitFor();
    await row(page, 'Retour').click();
    // Goes back to English, because the remaining steps look for English labels.
    await page.getByRole('radio', { name: 'English' }).click();
    await signUp(page, 'Awa');
    await page.getByRole('tab', { name: 'Me' }).click();
    await field(page, 'Search settings').fill('terms');
    await row(page, /^Legal/).click();
    await row(page, 'Privacy Policy').click();
    await page.getByRole('heading', { name: /^11\. / }).waitFor();
    assert.deepEqual(errors, []);
  }));
