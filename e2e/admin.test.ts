/*
 * Plays one story through three apps that share a world: Awa reports Bih, and Tina, who joins the
 * team with the code from the world's data folder, acts on the report. The steps build on each
 * other: the report needs a chat, the suspension starts from the handled report, and the journal
 * that Awa reads at the end holds what Tina did before the role changed hands. Most steps wait for
 * a visible text before the next one starts, since the three pages run independently.
 */
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { button, fill, press, saveScreenshot, waitForText } from './screen.ts';
import { bubble, chatsTab, findByNumber, leaveChat, openChat, returnTo, send } from './steps.ts';
import { inWorld } from './world.ts';

/** Confirms an action in its confirmation dialog, with a note if the dialog asks for one. */
async function confirm(page: Page, what: string, note?: [label: string, text: string]): Promise<void> {
  // Dialogs can lie on top of each other, and the last one in the DOM is taken as the one in
  // front. The search for the button stays inside it, because the page behind can have a button of
  // the same name.
  const dialog = page.getByRole('dialog').last();
  if (note) await dialog.getByRole('textbox', { name: note[0], exact: true }).fill(note[1]);
  await dialog.getByRole('button', { name: what, exact: true }).click();
}

test(
  'the first admin handles a report, warns and suspends a person, sends an announcement and hands over the role',
  { timeout: 300_000 },
  () =>
    inWorld({}, async (world) => {
      // `alerts` is read for Bih, who gets suspended, and `errors` for Tina, whose page must stay
      // free of them until the end.
      const [{ page: awa }, { page: bih, number, alerts }, { page: team, errors }] = await Promise.all([
        world.person('Awa'),
        world.person('Bih'),
        world.person('Tina'),
      ]);

      await returnTo(team, '/admin');
      // A wrong code must lead to a message and leave the form usable, so the right one can be
      // entered afterwards without a reload.
      await fill(team, 'Join the team', 'ruzu-wrong');
      await press(team, 'Join the team');
      await press(team, 'OK');
      await saveScreenshot(team, 'claim');
      await fill(team, 'Join the team', readFileSync(join(world.data, 'team-code.txt'), 'utf8').trim());
      await press(team, 'Join the team');
      await waitForText(team, 'Overview');

      await findByNumber(awa, number, 'Bih');
      await send(awa, 'Who are you?');
      await press(awa, 'More options');
      await awa.getByRole('button', { name: 'Report', exact: true }).click();
      await press(awa, 'Scam or fraud');
      await fill(awa, 'What happened?', 'Wants money for a parcel');
      // The wait starts before the press, because the event can fire before the press has
      // returned.
      const choosing = awa.waitForEvent('filechooser');
      await press(awa, 'Add screenshots (0/4)');
      await (await choosing).setFiles({
        name: 'proof.jpg',
        mimeType: 'image/jpeg',
        buffer: await awa.screenshot({ type: 'jpeg' }),
      });
      // The screenshot is part of the proof once it is counted.
      await button(awa, 'Add screenshots (1/4)').waitFor();
      await press(awa, 'Send proof');
      await waitForText(awa, 'Proof added. Thank you.');
      await press(awa, 'Done');

      await press(team, 'Refresh');
      await press(team, 'Open reports: 1');
      await waitForText(team, '“Wants money for a parcel”');
      await press(team, 'Screenshot');
      // `decode` rejects if the image can't be loaded, so this proves that the team really sees
      // the picture and not just an empty button.
      await team
        .getByRole('button', { name: 'Screenshot' })
        .locator('img')
        .evaluate((image: HTMLImageElement) => image.decode());
      await saveScreenshot(team, 'reports');
      await press(team, 'Send a warning');
      await saveScreenshot(team, 'warn');
      await confirm(team, 'Send a warning', ['Message to the person', 'Leave people alone']);
      // The warning settles the report, so the list of open ones is empty. The report is found
      // again under "Handled" below.
      await waitForText(team, 'Nothing here.');

      await bih.reload();
      const warning = bih.getByRole('alert').filter({ hasText: 'Leave people alone' });
      await warning.waitFor();
      await saveScreenshot(bih, 'warning');
      await warning.getByText('Leave people alone').click();
      await press(bih, 'OK');
      await warning.getByRole('button', { name: 'Close' }).click();
      // Reading the warning does not remove it. It goes away when it is closed.
      await warning.waitFor({ state: 'detached' });
      await openChat(bih, 'Awa');
      await send(bih, 'Sorry');

      await team.getByRole('radio', { name: 'Handled' }).click();
      await waitForText(team, 'Handled by Tina — Send a warning: Leave people alone');
      await press(team, 'See the person');
      await waitForText(team, 'Activity');
      await press(team, 'Suspend account');
      await confirm(team, 'Suspend account', ['Reason (required, kept in the journal)', 'Fraud']);
      await waitForText(team, 'Reason: Fraud');
      await saveScreenshot(team, 'person');

      // The wait starts before Bih writes, so that the message is not missed if it comes early.
      const isTold = waitForText(bih, /^This account was suspended by the Ruzuvavi team. Fraud/);
      // The app may notice the suspension by itself at any moment.
      const writes = fill(bih, 'Message', 'Still here').then(() => press(bih, 'Send'));
      // If the suspension shows first, the input field may vanish and `writes` fails. The race
      // ends with whichever comes first, and the catch ignores that failure. A missing message
      // still fails the test, because `isTold` is awaited on its own afterwards.
      await Promise.race([isTold, writes]).catch(() => {});
      await isTold;
      await press(bih, 'OK');
      await button(bih, 'Get started').waitFor();
      // The `s` flag lets the dot match line breaks, as the alert can have several lines.
      assert.match(alerts.at(-1) ?? '', /Account suspended.*write to the team/s);
      // `count` does not wait, so this looks at Awa's chat as it is once Bih has been signed out.
      assert.equal(await bubble(awa, 'Still here').count(), 0);

      await returnTo(team, '/admin');
      await waitForText(team, 'Overview');
      await press(team, 'Back');
      await chatsTab(team).waitFor();
      await returnTo(team, '/admin/official');
      await fill(team, 'English: Title', 'Beware of parcels');
      await press(team, 'Send to everyone');
      await confirm(team, 'Send to everyone');
      // The number matches the three people created above, though Bih is suspended by now.
      await waitForText(team, 'Sent to 3 people.');
      await press(team, 'OK');
      await leaveChat(awa);
      await chatsTab(awa).waitFor();
      await awa.getByRole('button', { name: /^Ruzuvavi Team.*Beware of parcels/s }).click();
      await waitForText(awa, 'Beware of parcels');
      await saveScreenshot(awa, 'card');

      await returnTo(team, '/admin/users');
      await fill(team, 'Name, username or phone number', 'awa');
      await press(team, /^Awa/);
      await press(team, 'Make admin');
      await confirm(team, 'Make admin');
      await press(team, 'First admin');
      await saveScreenshot(team, 'handOver');
      await confirm(team, 'Confirm');
      // Tina loses the button with the role. Waiting for that ensures the handover is done before
      // Awa looks for her new entry.
      await button(team, 'First admin').waitFor({ state: 'detached' });
      await leaveChat(awa);
      await awa.getByRole('tab', { name: 'Me' }).click();
      await press(awa, /^Ruzuvavi team/);
      await press(awa, /^Journal/);
      // Awa sees an action from before she joined the team, so the journal is shared and not kept
      // per admin.
      await waitForText(awa, 'Suspended an account');
      await saveScreenshot(awa, 'journal');
      assert.deepEqual(errors, []);
    }),
);
