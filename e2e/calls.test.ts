import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { button, pictureOf, press, said } from './screen.ts';
import { chatLine, chatsTab, findByNumber, leaveChat, newGroup, openChat, send } from './steps.ts';
import { inWorld, type Phone, type World } from './world.ts';

const callsTab = (page: Page) => page.getByRole('tab', { name: /^Calls/ });

/** Both hear each other: the call's clock runs. */
const talking = (...pages: Page[]) => Promise.all(pages.map((page) => said(page, /^\d:\d\d$/)));

async function people(world: World, names: string[], allows = ['microphone', 'camera']) {
  const phones = await Promise.all(names.map((name) => world.person(name, { allows })));
  return { phones, pages: phones.map(({ page }) => page), numbers: phones.map(({ number }) => number) };
}

/** What the browser's worker tells the page of a tap on the notification of a call. */
const answerNotice = (page: Page, callId: string) =>
  page.evaluate((callId) => {
    const tap = { id: callId, action: 'answer', data: { type: 'call', callId } };
    navigator.serviceWorker.dispatchEvent(new MessageEvent('message', { data: { tap } }));
  }, callId);

const noErrors = (phones: readonly Phone[]) =>
  assert.deepEqual(
    phones.flatMap(({ errors }) => errors),
    [],
  );

/** Waits until the log's newest call reads so; the time of day follows. */
async function newestCall(page: Page, words: string): Promise<void> {
  await callsTab(page).click();
  const row = page.getByRole('button', { name: /, \d\d?:\d\d/ }).first();
  await row.and(page.getByRole('button', { name: new RegExp(`^${words}, \\d`) })).waitFor();
}

test('two people call each other; log, badge and chat tell both how it went', { timeout: 180_000 }, () =>
  inWorld({}, async (world) => {
    const { phones, numbers, pages } = await people(world, ['Awa', 'Bih', 'Che']);
    const [awa, bih, che] = pages as [Page, Page, Page];
    await findByNumber(awa, numbers[1]!, 'Bih');
    await send(awa, 'May I call?');
    await findByNumber(che, numbers[1]!, 'Bih');
    await send(che, 'Hello');
    await chatLine(bih, 'Awa').waitFor();

    await press(awa, 'Voice call');
    await said(bih, 'Incoming call…');
    await said(awa, 'Ringing…');
    await pictureOf(bih, 'incoming');
    await pictureOf(awa, 'calling');
    await press(bih, 'Answer');
    await talking(awa, bih);
    await pictureOf(awa, 'talking');

    await press(che, 'Voice call');
    await said(che, 'On another call');

    // What ends at once has no length to tell.
    await bih.waitForTimeout(1000);
    await press(bih, 'Hang up');
    await said(awa, 'Call ended');
    await awa.getByRole('button', { name: /^Voice call · \d:\d\d/ }).waitFor();
    await newestCall(bih, 'Awa, Incoming · \\d+ s');

    await press(awa, 'Video call');
    await said(bih, 'Video call');
    await press(bih, 'Decline');
    await said(awa, 'Call declined');
    await newestCall(bih, 'Awa, Call declined');
    await bih.getByRole('tab', { name: /^Chats/ }).click();

    // The caller gives up. What is missed within a second of the look at the list counts as seen.
    await awa.waitForTimeout(1500);
    await press(awa, 'Voice call');
    await said(bih, 'Incoming call…');
    await press(awa, 'Hang up');
    await said(bih, 'Missed call');
    await bih.getByRole('tab', { name: 'Calls, 1' }).waitFor();
    await newestCall(bih, 'Awa, Missed call');
    await bih.getByRole('tab', { name: 'Calls', exact: true }).waitFor();
    await pictureOf(bih, 'log');

    // Calling back from the log.
    await button(bih, 'Voice call').first().click();
    await press(awa, 'Answer');
    await talking(awa, bih);
    await awa.waitForTimeout(1000);
    await press(awa, 'Hang up');
    await said(bih, 'Call ended');
    await leaveChat(awa);
    await newestCall(awa, 'Bih, Incoming · \\d+ s');
    noErrors(phones);
  }),
);

test('a group goes on when one leaves, and a second call rings after the first', { timeout: 180_000 }, () =>
  inWorld({}, async (world) => {
    const { phones, numbers, pages } = await people(world, ['Awa', 'Bih', 'Che']);
    const [awa, bih, che] = pages as [Page, Page, Page];
    for (const [number, name] of [
      [numbers[1]!, 'Bih'],
      [numbers[2]!, 'Che'],
    ] as const) {
      await findByNumber(awa, number, name);
      await send(awa, 'Hello');
      await leaveChat(awa);
    }
    await newGroup(awa, 'Family', ['Bih', 'Che']);
    await send(awa, 'Let us talk');

    await press(awa, 'Voice call');
    await said(bih, 'Awa is calling the group');
    await press(bih, 'Answer');
    await press(che, 'Answer');
    await talking(awa, bih, che);
    await press(bih, 'Hang up');
    await chatLine(bih, 'Family').waitFor();
    await bih.waitForTimeout(3000);
    await talking(awa, che);
    await press(awa, 'Hang up');
    await said(che, 'Call ended');

    // Awa and Bih talk when Che calls all of them.
    await leaveChat(awa);
    await openChat(awa, 'Bih');
    await press(awa, 'Voice call');
    await press(bih, 'Answer');
    await talking(awa, bih);
    // A page that is loaded anew comes back into its call.
    await awa.reload();
    await talking(awa, bih);

    await press(bih, 'More');
    await press(bih, 'Add people');
    await bih.getByText('Everyone you chat with is already in this call.').waitFor();
    await button(bih, 'Cancel').first().click();
    await press(awa, 'More');
    await press(awa, 'Add people');
    await awa.getByRole('checkbox', { name: /^Che/ }).click();
    await pictureOf(awa, 'invite');
    await press(awa, 'Add');
    await said(awa, '1 person is being called');
    await press(awa, 'OK');
    await press(che, 'Answer');
    await talking(awa, bih, che);
    await press(che, 'Hang up');

    await openChat(che, 'Family');
    await press(che, 'Voice call');
    await said(awa, 'Family · Incoming call…');
    await pictureOf(awa, 'second');
    await press(awa, 'Hang up');
    await said(awa, 'Che is calling the group');
    await press(awa, 'Answer');
    await talking(awa, che);
    await said(bih, 'Che is calling the group');
    await press(bih, 'Decline');
    await talking(awa, che);

    // One that is answered on its notification takes the place of the other.
    await openChat(bih, 'Family');
    await press(bih, 'Voice call');
    await said(awa, 'Family · Incoming call…');
    await bih.waitForURL(/\/call\/[0-9a-f-]{36}/);
    await answerNotice(awa, /\/call\/([0-9a-f-]+)/.exec(bih.url())![1]!);
    await said(che, 'Call ended');
    await talking(awa, bih);
    await press(bih, 'Hang up');
    await chatsTab(awa).waitFor();
    noErrors(phones);
  }),
);

test('without a microphone there is no call', { timeout: 90_000 }, () =>
  inWorld({}, async (world) => {
    const { numbers, pages } = await people(world, ['Awa', 'Bih'], []);
    const [awa] = pages as [Page, Page];
    await findByNumber(awa, numbers[1]!, 'Bih');
    await press(awa, 'Voice call');
    await said(awa, 'Permission needed');
    await press(awa, 'Cancel');
    await awa.waitForTimeout(500);
    assert.match(awa.url(), /\/chat\//);
  }),
);
