/*
 * Drives the browser pages of two or three people through voice and video calls and checks what
 * each of them sees: ringing, the running timer, the closing message, the call log and its badge.
 * Each test opens its own world, gets its phones from `people`, and lets the callers open a chat
 * or group before anybody calls. The pages run independently, so an action on one is followed by
 * waits on the others, and the next step relies on the state those waits have confirmed. `talking`
 * is the usual proof that a call is connected.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { answer, button, press, saveScreenshot, waitForText } from './screen.ts';
import { asker, chatLine, chatsTab, findByNumber, leaveChat, newGroup, openChat, send } from './steps.ts';
import { inWorld, type Person, type Phone, type World } from './world.ts';

/**
 * The pattern is open at the end because the tab's name can carry a count, as in "Calls, 1".
 */
const callsTab = (page: Page) => page.getByRole('tab', { name: /^Calls/ });

/** Waits until the call timer runs on all pages, which means that the call is connected. */
const talking = (...pages: Page[]) => Promise.all(pages.map((page) => waitForText(page, /^\d:\d\d$/)));

/**
 * Opens the phones in parallel. `Promise.all` keeps the order of `names`, so `pages[1]` and
 * `numbers[1]` belong to the second name. An empty `allows` grants neither microphone nor camera.
 */
async function people(world: World, names: string[], allows = ['microphone', 'camera']) {
  const phones = await Promise.all(names.map((name) => world.person(name, { allows })));
  return { phones, pages: phones.map(({ page }) => page), numbers: phones.map(({ number }) => number) };
}

/** Simulates a tap on "Answer" in a call notification, as the service worker reports it. */
const answerNotice = (page: Page, callId: string) =>
  page.evaluate((callId) => {
    // This function runs in the browser and can't see the test's variables, so `callId` is handed
    // over as an argument.
    const tap = { id: callId, action: 'answer', data: { type: 'call', callId } };
    navigator.serviceWorker.dispatchEvent(new MessageEvent('message', { data: { tap } }));
  }, callId);

/**
 * Comparing the joined lists with an empty one, instead of checking a length, makes a failure
 * print the errors themselves.
 */
const noErrors = (phones: readonly Phone[]) =>
  assert.deepEqual(
    phones.flatMap(({ errors }) => errors),
    [],
  );

/** Waits until the newest call in the log starts with these words. The time of day follows them. */
async function newestCall(page: Page, words: string): Promise<void> {
  // `words` goes into the pattern unescaped, so callers can pass expressions such as `\\d+`. "Awa,
  // Missed call" becomes `^Awa, Missed call, \d`, which fits "Awa, Missed call, 9:05".
  await callsTab(page).click();
  const row = page.getByRole('button', { name: /, \d\d?:\d\d/ }).first();
  // `and` demands that the top row itself has the words. An older call with the same words further
  // down doesn't count, and the wait lasts until the new row is on top.
  await row.and(page.getByRole('button', { name: new RegExp(`^${words}, \\d`) })).waitFor();
}

test('two people call each other, and the log, badge and chat show both the result', { timeout: 300_000 }, () =>
  inWorld({}, async (world) => {
    const { phones, numbers, pages } = await people(world, ['Awa', 'Bih', 'Che']);
    const [awa, bih, che] = pages as [Page, Page, Page];
    // Awa and Che each stay in their chat with Bih, where they press the call buttons later.
    await findByNumber(awa, numbers[1]!, 'Bih');
    await send(awa, 'May I call?');
    await findByNumber(che, numbers[1]!, 'Bih');
    await send(che, 'Hello');
    await chatLine(bih, 'Awa').waitFor();

    await press(awa, 'Voice call');
    await waitForText(bih, 'Incoming call…');
    await waitForText(awa, 'Ringing…');
    await saveScreenshot(bih, 'incoming');
    await saveScreenshot(awa, 'calling');
    await press(bih, 'Answer');
    await talking(awa, bih);
    await saveScreenshot(awa, 'talking');

    // Bih must already be talking to Awa here, otherwise Che's call would ring instead of being
    // told that Bih is busy.
    await press(che, 'Voice call');
    await waitForText(che, 'On another call');

    // The log shows no duration for calls under a second.
    await bih.waitForTimeout(1000);
    await press(bih, 'Hang up');
    await waitForText(awa, 'Call ended');
    await awa.getByRole('button', { name: /^Voice call · \d:\d\d/ }).waitFor();
    await newestCall(bih, 'Awa, Incoming · .\\d+ s.');

    await press(awa, 'Video call');
    await waitForText(bih, 'Video call');
    await press(bih, 'Decline');
    await waitForText(awa, 'Call declined');
    await newestCall(bih, 'Awa, Call declined');
    // Bih leaves the log, so that the next missed call arrives while another tab is open.
    await bih.getByRole('tab', { name: /^Chats/ }).click();

    // Awa hangs up before Bih answers. The badge ignores calls missed within a second of opening the log.
    await awa.waitForTimeout(1500);
    await press(awa, 'Voice call');
    await waitForText(bih, 'Incoming call…');
    await press(awa, 'Hang up');
    await waitForText(bih, 'Missed call');
    await bih.getByRole('tab', { name: 'Calls, 1' }).waitFor();
    await newestCall(bih, 'Awa, Missed call');
    // Opening the log has cleared the badge. Without `exact`, the name "Calls" would also match
    // "Calls, 1", and this would pass with the badge still showing.
    await bih.getByRole('tab', { name: 'Calls', exact: true }).waitFor();
    await saveScreenshot(bih, 'log');

    // Bih calls back from the log.
    await button(bih, 'Voice call').first().click();
    await press(awa, 'Answer');
    await talking(awa, bih);
    await awa.waitForTimeout(1000);
    await press(awa, 'Hang up');
    await waitForText(bih, 'Call ended');
    await leaveChat(awa);
    await newestCall(awa, 'Bih, Incoming · .\\d+ s.');
    noErrors(phones);
  }),
);

test(
  'somebody who joins a group during its call can join the call, and who leaves it or is banned is out within seconds',
  { timeout: 300_000 },
  () =>
    inWorld({}, async (world) => {
      const { phones, numbers, pages } = await people(world, ['Awa', 'Bih', 'Che']);
      const [awa, bih, che] = pages as [Page, Page, Page];
      for (const [at, name] of [
        [1, 'Bih'],
        [2, 'Che'],
      ] as const) {
        await findByNumber(awa, numbers[at]!, name);
        await send(awa, 'Hello');
        await leaveChat(awa);
      }
      await newGroup(awa, 'Family', ['Bih']);
      // The group's id is the last part of the path, so it has to be read while Awa still has the
      // new group open.
      const conv = new URL(awa.url()).pathname.split('/').pop()!;
      // As from another device of Awa, whose own screen shows the call.
      const ask = asker(phones[0]!);
      const { id } = phones[2] as Person;
      await press(awa, 'Voice call');
      await press(bih, 'Answer');
      await talking(awa, bih);

      await ask('rpc/add_group_members', { conv, members: [id] });
      await openChat(che, 'Family');
      // Nobody rings Che, who was added after the call began. The call button of the group joins
      // the running call.
      await press(che, 'Voice call');
      await talking(awa, bih, che);

      const isOut = "You're no longer in this group.";
      // Minimising keeps Che in the call but makes the chat usable. The notice is therefore
      // expected inside the small call button, whereas after the ban it appears on the open call
      // screen.
      await press(che, 'Minimise');
      await press(che, /^Family/);
      await press(che, 'Leave group');
      await answer(che, 'Leave group');
      await waitForText(button(che, 'Voice call: Family'), isOut);

      await ask('rpc/add_group_members', { conv, members: [id] });
      await openChat(che, 'Family');
      await press(che, 'Voice call');
      await talking(awa, bih, che);
      await ask('rpc/ban_group_member', { conv, member: id });
      await waitForText(che, isOut);
      // Gives the ban a second to take effect, then checks that it ended the call for Che only.
      await awa.waitForTimeout(1000);
      await talking(awa, bih);
    }),
);

test('a group call continues when one person leaves, and a second call can ring', { timeout: 300_000 }, () =>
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
    for (const name of ['Team', 'Family']) {
      await newGroup(awa, name, ['Bih', 'Che']);
      await send(awa, 'Let us talk');
      // Awa stays in "Family", the last group made, and the call below starts from there.
      if (name === 'Team') await leaveChat(awa);
    }

    await press(awa, 'Voice call');
    await waitForText(bih, 'Awa is calling the group');
    await press(bih, 'Answer');
    await press(che, 'Answer');
    await talking(awa, bih, che);
    await press(bih, 'Hang up');
    await chatLine(bih, 'Family').waitFor();
    // Leaves time for a delayed end of the call to show before the timers of the other two are
    // checked.
    await bih.waitForTimeout(3000);
    await talking(awa, che);
    // Whoever was called and reloads the page is not asked again.
    await che.reload();
    await talking(awa, che);
    // The call button joins the others instead of ringing them.
    await openChat(bih, 'Family');
    await press(bih, 'Voice call');
    await talking(awa, bih, che);
    // Whoever comes back at once stays, although the request to leave was lost and would be sent again.
    await bih.route(/finish_call/, () => {}, { times: 1 });
    await press(bih, 'Hang up');
    await press(bih, 'Voice call');
    // Long enough for a repeated request to leave to do its damage, which would take Bih out of
    // the call.
    await bih.waitForTimeout(5000);
    await talking(awa, bih, che);
    await press(bih, 'Hang up');
    await leaveChat(bih);
    await press(awa, 'Hang up');
    await waitForText(che, 'Call ended');

    // Che calls the group while Awa and Bih are in a call.
    await leaveChat(awa);
    await openChat(awa, 'Bih');
    await press(awa, 'Voice call');
    await press(bih, 'Answer');
    await talking(awa, bih);
    // After a reload the page rejoins its call.
    await awa.reload();
    await talking(awa, bih);

    await press(bih, 'More');
    await press(bih, 'Add people');
    // Bih has a direct chat with Awa only. Sharing groups with Che isn't enough to be offered Che,
    // while Awa, who wrote to both, can add Che.
    await bih.getByText('Everyone you chat with is already in this call.').waitFor();
    await button(bih, 'Cancel').first().click();
    await press(awa, 'More');
    await press(awa, 'Add people');
    await awa.getByRole('checkbox', { name: /^Che/ }).click();
    await saveScreenshot(awa, 'invite');
    await press(awa, 'Add');
    await waitForText(awa, '1 person is being called');
    await press(awa, 'OK');
    await press(che, 'Answer');
    await talking(awa, bih, che);
    await awa.getByRole('heading', { name: 'Bih, Che' }).waitFor();
    await press(che, 'Hang up');

    await openChat(che, 'Family');
    await press(che, 'Voice call');
    await waitForText(awa, 'Family · Incoming call…');
    await saveScreenshot(awa, 'second');
    // Ends only the call with Bih. The waiting one then takes over the screen and can be answered.
    await press(awa, 'Hang up');
    await waitForText(awa, 'Che is calling the group');
    await press(awa, 'Answer');
    await talking(awa, che);
    await waitForText(bih, 'Che is calling the group');
    await press(bih, 'Decline');
    await talking(awa, che);

    // Answering a second call from its notification ends the current one.
    await openChat(bih, 'Team');
    await press(bih, 'Voice call');
    await waitForText(awa, 'Team · Incoming call…');
    // The match below would be null if the address were read before it contains the call's id.
    await bih.waitForURL(/\/call\/[0-9a-f-]{36}/);
    await answerNotice(awa, /\/call\/([0-9a-f-]+)/.exec(bih.url())![1]!);
    await waitForText(che, 'Call ended');
    await talking(awa, bih);
    await press(bih, 'Hang up');
    // The call goes on for Awa as long as Che can still answer.
    await press(che, 'Decline');
    // Awa presses nothing here: once Che declines, nobody is left who could answer, and the call
    // screen gives way to the tabs.
    await chatsTab(awa).waitFor();
    noErrors(phones);
  }),
);

test('without access to a microphone no call starts', { timeout: 90_000 }, () =>
  inWorld({}, async (world) => {
    const { numbers, pages } = await people(world, ['Awa', 'Bih'], []);
    const [awa] = pages as [Page, Page];
    await findByNumber(awa, numbers[1]!, 'Bih');
    await press(awa, 'Voice call');
    await waitForText(awa, 'Permission needed');
    await press(awa, 'Cancel');
    // Gives a call that started by mistake time to open its own page. The address must still be
    // that of the chat.
    await awa.waitForTimeout(500);
    assert.match(awa.url(), /\/chat\//);
  }),
);
