import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page, Route } from 'playwright-core';
import { button, field } from './screen.ts';
import { findByNumber, leaveChat, openChat, send, sendPhoto, waitForChat, waitForPhoto } from './steps.ts';
import { inWorld } from './world.ts';

const message = (page: Page, text: string | RegExp) => page.getByRole('group').filter({ hasText: text });

async function attach(page: Page, what: string): Promise<void> {
  await button(page, 'Send a photo').click();
  await button(page, what).click();
}

/** A photo of a plain square. */
async function photo(page: Page): Promise<Buffer> {
  const url = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 600, height: 800 });
    const brush = canvas.getContext('2d')!;
    brush.fillStyle = '#2a7f62';
    brush.fillRect(0, 0, 600, 800);
    brush.fillStyle = '#f2c45a';
    brush.fillRect(150, 200, 300, 300);
    return canvas.toDataURL('image/jpeg');
  });
  return Buffer.from(url.split(',')[1]!, 'base64');
}

test('polls, planned calls, live locations and view-once photos work between two people', { timeout: 400_000 }, () =>
  inWorld({}, async (world) => {
    const allows = ['geolocation', 'notifications'];
    const awaPhone = await world.person('Awa', { allows });
    const bihPhone = await world.person('Bih', { allows });
    const [awa, bih] = [awaPhone.page, bihPhone.page];
    await findByNumber(awa, bihPhone.number, 'Bih');
    await send(awa, 'Hello');
    await openChat(bih, 'Awa');

    // A poll, with a vote that is cast offline.
    await attach(awa, 'Poll');
    await field(awa, 'Question').fill('Where do we eat?');
    await field(awa, 'Option 1').fill('Rice house');
    await field(awa, 'Option 2').fill('Fish market');
    await field(awa, 'Option 3').waitFor();
    await awa.getByRole('dialog').getByRole('button', { name: 'Send', exact: true }).click();
    const answer = (page: Page, name: string, votes: string) =>
      page.getByRole('checkbox', { name: `${name}, ${votes}`, exact: true });
    await answer(bih, 'Fish market', '0 votes').waitFor();
    await bihPhone.context.setOffline(true);
    await answer(bih, 'Fish market', '0 votes').click();
    await answer(bih, 'Fish market', '1 vote').waitFor();
    assert.equal(await answer(awa, 'Fish market', '0 votes').count(), 1);
    await bihPhone.context.setOffline(false);
    await answer(awa, 'Fish market', '1 vote').waitFor();
    await answer(awa, 'Rice house', '0 votes').click();
    await button(awa, 'View votes').click();
    await awa.getByRole('dialog').getByText('Bih', { exact: true }).waitFor();
    await awa.keyboard.press('Escape');
    await awa.getByRole('dialog').waitFor({ state: 'detached' });

    // A call planned for tomorrow, whose link opens.
    await attach(awa, 'Schedule a call');
    await field(awa, 'Event name (e.g. Family meeting)').fill('Family meeting');
    await awa.getByRole('radio', { name: 'Tomorrow', exact: true }).click();
    await awa.getByRole('dialog').getByRole('button', { name: 'Send', exact: true }).click();
    // On a slow network, the reminder is set before the answer is confirmed.
    const reminded = bih.getByText('Reminder set for 10 minutes before.').waitFor();
    const confirmLate = async (route: Route) => {
      const response = await route.fetch();
      await reminded.catch(() => {});
      await route.fulfill({ response });
    };
    await bih.route('**/rpc/vote_poll', confirmLate, { times: 1 });
    await bih.getByRole('radio', { name: 'Going 0', exact: true }).click();
    await awa.getByRole('radio', { name: 'Going 1', exact: true }).waitFor();
    await button(bih, 'Remind me').click();
    await reminded;
    await button(bih, 'OK').click();
    await button(bih, 'Join call').click();
    await bih.waitForURL(/\/l\//);
    await bih.goBack();
    await waitForChat(bih, 'Awa');

    // Denying the location permission shows an explanation and keeps the draft.
    await awaPhone.context.clearPermissions();
    await field(awa, 'Message').fill('On my way');
    await attach(awa, 'Share my location');
    await button(awa, 'Send your current location').click();
    await button(awa, 'Continue').click();
    await awa
      .getByRole('alert')
      .filter({ hasText: /location/i })
      .waitFor();
    await button(awa, 'Cancel').click();
    assert.equal(await field(awa, 'Message').inputValue(), 'On my way');
    await field(awa, 'Message').fill('');
    await awaPhone.context.grantPermissions(allows);

    // A live location moves, is unreadable on the server, and ends.
    await awaPhone.context.setGeolocation({ latitude: 4.05, longitude: 9.7 });
    await attach(awa, 'Share my location');
    await button(awa, 'Share live location for 15 minutes').click();
    await message(bih, /Live location.*updated just now/).waitFor();
    await bihPhone.context.route('**/maps/search/**', (route) => route.fulfill({ body: 'A map' }));
    const whereTo = async () => {
      const opening = bihPhone.context.waitForEvent('page');
      await bih.getByRole('link', { name: /^Live location/ }).click();
      const map = await opening;
      await map.waitForURL(/maps/);
      const address = decodeURIComponent(map.url());
      await map.close();
      return address;
    };
    assert.match(await whereTo(), /query=4\.05,9\.7$/);
    await awaPhone.context.setGeolocation({ latitude: 4.061, longitude: 9.712 });
    let address = '';
    for (let tries = 0; tries < 20 && !address.endsWith('4.061,9.712'); tries++) {
      await bih.waitForTimeout(1000);
      address = await whereTo();
    }
    assert.match(address, /query=4\.061,9\.712$/);
    const told = awaPhone.traffic.filter((line) => line.includes('live_write')).join('\n');
    assert.doesNotMatch(told, /4\.0[56]/);
    await button(awa, 'Stop sharing').click();
    await message(bih, 'Live location ended').waitFor();
    await message(awa, 'Live location ended').waitFor();

    // A view-once photo. After it was opened, the backend has deleted it.
    const stored = awa.waitForResponse((answer) => /v1\/messages/.test(answer.url()) && answer.status() === 201);
    await sendPhoto(awa, await photo(awa), '', 'View once');
    await stored;
    const once = bih.getByRole('button', { name: /^Photo, View once/ });
    // The response to the first attempt gets lost. The photo was not shown, so another attempt is allowed.
    const losing = async (route: Route) => {
      await route.fetch();
      await route.abort();
    };
    await bih.route('**/rpc/open_view_once', losing, { times: 1 });
    await once.click();
    await bih.getByRole('alert').filter({ hasText: "Couldn't load this." }).waitFor();
    await button(bih, 'OK').click();
    await once.click();
    await bih.getByRole('dialog').locator('img').waitFor();
    const removed = bih.waitForResponse((answer) => answer.request().method() === 'DELETE' && answer.ok());
    await bih.getByRole('dialog').getByRole('button', { name: 'Back', exact: true }).click();
    await removed;
    await bih.getByRole('button', { name: 'Photo, View once. Opened', exact: true }).waitFor();
    await awa.reload();
    await awa.getByRole('button', { name: 'Photo, View once. Opened', exact: true }).waitFor();

    // A screen reader tells that the backend refused a document, and a tap on it sends it again.
    await awa.route('**/storage/v1/**', (route) => route.fulfill({ status: 400, json: { message: 'refused' } }));
    const choosing = awa.waitForEvent('filechooser');
    await attach(awa, 'Document');
    await (await choosing).setFiles({ name: 'prices.txt', mimeType: 'text/plain', buffer: Buffer.from('Rice: 500') });
    await message(awa, 'prices.txt')
      .and(awa.getByRole('group', { name: /Not sent/ }))
      .waitFor();
    const spoken = awa.locator('[aria-live=polite]').filter({ hasText: 'Not sent. Tap to try again.' });
    await spoken.waitFor({ state: 'attached' });
    await awa.unroute('**/storage/v1/**');
    await message(awa, 'prices.txt').getByText('prices.txt').click();
    await message(bih, 'prices.txt').waitFor();

    // Without an address book, the user sends the contact of somebody they chat with.
    await send(bih, 'Give her my number');
    await attach(awa, 'Contact');
    await awa.getByRole('dialog').getByRole('button', { name: /^Bih/ }).click();
    await button(bih, 'Send a message').waitFor();

    // Of more than 30 photos, the user learns how many are left out.
    const gallery = awa.waitForEvent('filechooser');
    await attach(awa, 'Photos & videos');
    const one = { name: 'photo.jpg', mimeType: 'image/jpeg', buffer: await photo(awa) };
    await (await gallery).setFiles(Array.from({ length: 32 }, () => one));
    await awa.getByText('2 items were left out; the others are ready to send.', { exact: true }).waitFor();
    await button(awa, 'OK').click();
    await awa.getByRole('dialog').getByRole('button', { name: 'Cancel', exact: true }).click();

    // The chat's media list contains shared photos and links, but no view-once photos.
    await sendPhoto(awa, await photo(awa), 'The house');
    await waitForPhoto(bih, 'The house');
    await send(awa, 'Look at https://site.example/fish today');
    await message(bih, 'site.example').waitFor();
    await awa.getByRole('heading', { name: 'Bih', exact: true }).click();
    await button(awa, /^Media, links and documents/).click();
    await button(awa, 'Photo').waitFor();
    assert.equal(await button(awa, 'Photo').count(), 1);
    await awa.getByRole('tab', { name: 'Links', exact: true }).click();
    await awa.getByRole('link', { name: /site\.example/ }).waitFor();
    await leaveChat(bih);
    await field(bih, 'Search chats and messages').click();
    await button(bih, 'Polls & events').click();
    await button(bih, /Where do we eat/).waitFor();
    assert.deepEqual([...awaPhone.errors, ...bihPhone.errors], []);
  }),
);
