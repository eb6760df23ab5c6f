import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { answer, button, field, fill, press, saveScreenshot, waitForText } from './screen.ts';
import {
  ARRIVED,
  bubble,
  chatLine,
  findByNumber,
  leaveChat,
  newGroup,
  openChat,
  send,
  signUp,
  waitForChat,
} from './steps.ts';
import { inWorld, type Person, type Phone, type World } from './world.ts';

const people = (world: World, names: string[]) => Promise.all(names.map((name) => world.person(name)));

/** Awa writes to each person, because only people with a chat can be added to a group. */
async function meet(awa: Page, others: readonly Person[]): Promise<void> {
  for (const { name, number } of others) {
    await findByNumber(awa, number, name);
    await send(awa, `Hello ${name}`);
    await leaveChat(awa);
  }
}

const noErrors = (phones: readonly Phone[]) =>
  assert.deepEqual(
    phones.flatMap(({ errors }) => errors),
    [],
  );

const openInfo = async (page: Page, group: string) => {
  await press(page, new RegExp(`^${group}`));
  await page.getByRole('heading', { name: 'Group info' }).waitFor();
};

test(
  'an invite link leads a new user to the group’s admin for approval, and a reset link and a ban keep people out',
  {
    timeout: 240_000,
  },
  () =>
    inWorld({}, async (world) => {
      const phones = await people(world, ['Awa', 'Bih']);
      const [awa, bih] = phones.map(({ page }) => page) as [Page, Page];
      await meet(awa, phones.slice(1));
      await newGroup(awa, 'Choir', ['Bih']);
      await openInfo(awa, 'Choir');
      await awa.getByRole('switch', { name: /^Approve new members/ }).click();
      await awa.getByRole('switch', { name: /^Approve new members/, checked: true }).waitFor();
      await saveScreenshot(awa, 'group-info');

      const codeOf = async (page: Page) =>
        (await page.getByText(/^Invite code: /).textContent())!.replace('Invite code: ', '');
      await press(awa, /^Invite with a link/);
      const first = await codeOf(awa);
      await saveScreenshot(awa, 'invite');

      const che = await world.phone();
      await che.page.goto(`${world.url}/j/${first}`);
      await waitForText(che.page, /^Sign in to Ruzuvavi first/);
      await saveScreenshot(che.page, 'join-signed-out');
      await press(che.page, 'Get started');
      await signUp(che.page, 'Che', button(che.page, 'Join group'));
      await saveScreenshot(che.page, 'join');
      await press(che.page, 'Join group');
      await waitForText(che.page, /^Request sent/);
      await answer(che.page, 'OK');

      await press(awa, 'Back');
      await press(awa, /^Requests to join/);
      await waitForText(awa, 'Che');
      await saveScreenshot(awa, 'requests');
      await press(awa, 'Approve');
      await waitForText(awa, 'No pending requests.');
      await openChat(che.page, 'Choir');

      await press(awa, 'Back');
      await press(awa, /^Invite with a link/);
      await codeOf(awa);
      await press(awa, 'Reset the link');
      await answer(awa, 'Reset the link');
      await awa.getByText(first).waitFor({ state: 'detached' });
      const second = await codeOf(awa);
      await bih.goto(`${world.url}/join/${first}`);
      await waitForText(bih, /^This invite isn't valid any more/);
      await saveScreenshot(bih, 'join-invalid');

      await press(awa, 'Back');
      await press(awa, /^Che/);
      await press(awa, 'Remove and ban');
      await answer(awa, 'Remove and ban');
      await waitForText(che.page, "You're no longer in this group.");
      await che.page.getByText(/^\d+ members?$/).waitFor({ state: 'detached' });
      await che.page.goto(`${world.url}/join/${second}`);
      await press(che.page, 'Join group');
      await waitForText(che.page, /^This invite isn't valid any more/);
      await answer(che.page, 'OK');

      await press(awa, 'Banned people');
      await waitForText(awa, 'Che');
      await saveScreenshot(awa, 'bans');
      await press(awa, 'Unban');
      await answer(awa, 'Unban');
      await waitForText(awa, 'Nobody is banned.');
      await press(awa, 'Back');

      await press(awa, /^Group permissions/);
      await awa.route(/set_group_permission/, (route) => route.abort());
      await awa.getByRole('switch', { name: 'Pin messages' }).click();
      await waitForText(awa, /^That didn't work/);
      await answer(awa, 'OK');
      await awa.getByRole('switch', { name: 'Pin messages', checked: true }).waitFor();
      await awa.getByRole('switch', { name: 'Send messages' }).click();
      await awa.getByRole('switch', { name: 'Send messages', checked: false }).waitFor();
      await saveScreenshot(awa, 'permissions');
      await bih.goto(world.url);
      await chatLine(bih, 'Choir').click();
      await waitForText(bih, 'Only admins can send messages.');

      // An open page follows what admins change.
      await openInfo(bih, 'Choir');
      await press(awa, 'Back');
      await press(awa, /^Bih/);
      await press(awa, 'Make group admin');
      await waitForText(bih, 'Admin settings');

      // Both write a description at the same time.
      for (const [page, text] of [
        [awa, 'We sing on Friday'],
        [bih, 'Bring your book'],
      ] as const) {
        await press(page, /^Group description/);
        await fill(page, 'Group description', text);
      }
      await press(awa, 'Save');
      await waitForText(awa, 'We sing on Friday');
      await press(bih, 'Save');
      await waitForText(bih, /changed in the meantime/);
      await answer(bih, 'OK');
      await waitForText(bih, '“We sing on Friday”');
      assert.equal(await field(bih, 'Group description').inputValue(), 'Bring your book');
      noErrors([...phones, che]);
    }),
);

test('members of a community find and join its groups', { timeout: 240_000 }, () =>
  inWorld({}, async (world) => {
    const phones = await people(world, ['Awa', 'Bih', 'Che']);
    const [awa, bih] = phones.map(({ page }) => page) as [Page, Page];
    await meet(awa, phones.slice(1));
    await newGroup(awa, 'Choir', ['Bih']);
    await leaveChat(awa);
    await newGroup(awa, 'Market', ['Che']);
    await leaveChat(awa);

    await press(awa, 'New chat');
    await saveScreenshot(awa, 'contacts');
    await press(awa, 'Communities');
    await press(awa, 'New community');
    await fill(awa, 'Community name', 'Mile 4');
    await fill(awa, 'What is this community for?', 'All who live on the hill');
    await saveScreenshot(awa, 'new-community');
    await press(awa, 'Create');
    await waitForText(awa, 'Your community is ready');
    await saveScreenshot(awa, 'community-new');
    await press(awa, /^Announcements/);
    await waitForChat(awa, 'Mile 4');
    await send(awa, 'Welcome');
    await bubble(awa, 'Welcome', ARRIVED).waitFor();
    await press(awa, 'Back');
    for (const group of ['Choir', 'Market']) {
      await press(awa, 'Add a group');
      await awa.getByRole('dialog').getByRole('button', { name: group }).click();
      await press(awa, new RegExp(`^${group}`));
      await waitForChat(awa, group);
      await press(awa, 'Back');
    }
    await saveScreenshot(awa, 'community');
    // Nobody looks slipped in who is in a group that the owner has added.
    await press(awa, /^Announcements/);
    await send(awa, 'Good morning');
    await waitForText(awa, /^New members: (Bih, Che|Che, Bih)$/);
    await press(awa, 'Back');

    // The communities load when their tab opens.
    await bih.reload();
    await press(bih, /^Communities/);
    await saveScreenshot(bih, 'communities');
    await press(bih, /^Mile 4/);
    await press(bih, /^Market/);
    await waitForChat(bih, 'Market');
    await send(bih, 'Who sells plantains?');

    await press(awa, /^Market/);
    await bubble(awa, 'Who sells plantains?').waitFor();
    await press(awa, 'Back');
    await button(awa, /^Market/).click({ button: 'right' });
    await answer(awa, 'Remove');
    await button(awa, /^Market/).waitFor({ state: 'detached' });
    noErrors(phones);
  }),
);

test('a broadcast reaches each person in their own chat, and failures are shown', { timeout: 240_000 }, () =>
  inWorld({}, async (world) => {
    const phones = await people(world, ['Awa', 'Bih', 'Che', 'Dina']);
    const [awa, bih, che] = phones.map(({ page }) => page) as [Page, Page, Page];
    await meet(awa, phones.slice(1));
    await openChat(awa, 'Dina');
    await press(awa, 'More options');
    await press(awa, /^Block/);
    await answer(awa, 'Block');
    await awa.getByRole('button', { name: 'Unblock' }).waitFor();
    await leaveChat(awa);

    await press(awa, 'New chat');
    await press(awa, 'Broadcast lists');
    await press(awa, 'New broadcast list');
    await fill(awa, 'List name (e.g. Customers)', 'Customers');
    for (const name of ['Bih', 'Che', 'Dina'])
      await awa.getByRole('checkbox', { name: new RegExp(`^${name}`) }).click();
    await saveScreenshot(awa, 'broadcast-edit');
    await press(awa, 'Save');
    await fill(awa, 'Message', 'The fish is here');
    await press(awa, 'Send');
    await waitForText(awa, 'Sent to 2 of 3 people. The others could not be reached.');
    await answer(awa, 'OK');
    await waitForText(awa, '2 recipients');
    await saveScreenshot(awa, 'broadcast');
    for (const page of [bih, che]) {
      await openChat(page, 'Awa');
      await bubble(page, 'The fish is here').waitFor();
    }
    await press(awa, 'Back');
    await saveScreenshot(awa, 'broadcasts');
    noErrors(phones);
  }),
);
