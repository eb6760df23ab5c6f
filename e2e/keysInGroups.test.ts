/** Ordinary changes in a group, during which nobody may be warned of anything. */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { field, fill, press } from './screen.ts';
import {
  ARRIVED,
  asker,
  bubble,
  chatLine,
  choose,
  findByNumber,
  leaveChat,
  linkComputer,
  newGroup,
  openChat,
  reply,
  send,
} from './steps.ts';
import { inWorld, type Person } from './world.ts';

/** Returns a function that records each warning about encryption on a page, even one that shows only for a moment. */
function recorderOf(warnings: string[]) {
  // The recorder has to be in place before the page loads the app. The exposed function and the
  // init script both outlast a navigation, so the later reloads and visits to other addresses are
  // watched too. All pages given the same array write into it.
  return async (page: Page) => {
    await page.exposeFunction('heardWarning', (text: string) => warnings.push(text));
    await page.addInitScript(() => {
      const pattern = /New members|security code changed|Not end-to-end|Not sent yet|can't be read|🔓/;
      // The observer's callback runs right after the script that changed the page, so a text that
      // a later step takes away is still seen. Each change scans all buttons and groups again, so
      // one warning can be recorded many times, which doesn't matter to a test that expects none.
      new MutationObserver(() => {
        for (const { textContent: text } of document.querySelectorAll('[role=button], [role=group]')) {
          if (text && pattern.test(text))
            (window as unknown as { heardWarning(text: string): void }).heardWarning(text);
        }
      }).observe(document, { childList: true, subtree: true, characterData: true });
    });
  };
}

test('nobody is warned when people join, leave, return, change names or link computers', { timeout: 400_000 }, () =>
  inWorld({}, async (world) => {
    const warnings: string[] = [];
    const before = recorderOf(warnings);
    const awa = await world.person('Awa', { before, allows: ['camera'] });
    const dan = await world.person('Dan', { before });
    const ben = await world.person('Ben', {
      async before(page) {
        // The recorder goes in first, then the socket is caught by a handler that neither answers
        // nor connects to the server. Ben's page has to learn everything in some other way.
        await before(page);
        // His live feed never says anything.
        await page.routeWebSocket(/realtime/, () => {});
      },
    });
    const [askAwa, askDan] = [asker(awa), asker(dan)];
    // Returns only when the message has arrived on the sender's page and shows on the page of each
    // reader, so the next step can't overtake it. Readers need the chat open. Only a page is asked
    // of the sender, so that a linked computer can write as well.
    const say = async ({ page }: Pick<Person, 'page'>, text: string, readers: readonly Person[]) => {
      await send(page, text);
      await bubble(page, text, ARRIVED).waitFor();
      for (const reader of readers) await bubble(reader.page, text).waitFor();
    };
    for (const { number, name } of [ben, dan]) {
      await findByNumber(awa.page, number, name);
      await send(awa.page, `Hello ${name}`);
      await leaveChat(awa.page);
    }
    await newGroup(awa.page, 'Choir', ['Ben']);
    // The group's id is the last part of the address, which works because the new group's chat is
    // open at this point.
    const conv = new URL(awa.page.url()).pathname.split('/').at(-1)!;
    await send(awa.page, 'Welcome');
    await ben.page.reload();
    await openChat(ben.page, 'Choir');
    await say(ben, 'Good evening', [awa]);

    // Ben writes before his phone has heard of Dan, and Awa writes nothing while Dan is there.
    await askAwa('rpc/add_group_members', { conv, members: [dan.id] });
    // Dan was added by a direct call to the server and hasn't opened the chat, so only Awa is
    // checked as a reader.
    await say(ben, 'Who sings tonight?', [awa]);
    await openChat(dan.page, 'Choir');
    await say(dan, 'I do', [awa, ben]);
    await askDan('rpc/leave_group', { conv });
    // The same words may also be on the page in a hidden element, so only a visible one counts.
    // Both must know that Dan has left before he returns.
    for (const { page } of [awa, ben]) await page.getByText('Dan left').filter({ visible: true }).waitFor();

    // He comes back with the link, and changes his name before anybody writes.
    const code = await askAwa('rpc/group_invite_code', { conv });
    await dan.page.goto(`${world.url}/join/${code}`);
    await press(dan.page, 'Join group');
    // The message field shows that he is in the group again. Only then may the name change begin.
    await field(dan.page, 'Message').waitFor();
    await dan.page.goto(world.url);
    await press(dan.page, 'More');
    await press(dan.page, 'Edit profile');
    await fill(dan.page, 'Your name', 'Daniel');
    await press(dan.page, 'Save');
    await dan.page.goto(world.url);
    await openChat(dan.page, 'Choir');
    // This is the first message since Dan returned under a new name, and it comes from somebody
    // else. He must be able to read it before he writes himself.
    await say(awa, 'Welcome back', [ben, dan]);
    await say(dan, 'Thank you', [awa, ben]);

    // What two more say stays in the chat after Eli has left it and Fay has deleted her account.
    const [eli, fay] = [await world.person('Eli', { before }), await world.person('Fay', { before })];
    const [askEli, askFay] = [asker(eli), asker(fay)];
    await askAwa('rpc/add_group_members', { conv, members: [eli.id, fay.id] });
    for (const person of [eli, fay]) {
      await openChat(person.page, 'Choir');
      await say(person, `I am ${person.name}`, [awa]);
    }
    for (const person of [ben, dan]) await say(person, `${person.name} greets you`, [awa]);
    // Each message is starred, answered and pinned while its writer is still a member. The linked
    // computer looks for the pins and the stars later, when both writers are gone.
    for (const { name } of [eli, fay]) {
      await choose(awa.page, `I am ${name}`, 'Star');
      await reply(awa.page, `I am ${name}`, `Hello ${name}`);
      await choose(awa.page, `I am ${name}`, 'Pin');
      await press(awa.page, '7 days');
    }
    await askEli('rpc/leave_group', { conv });
    // This path climbs out of the one that the rpc calls share. The account is named by its full
    // phone number, so the country code goes in front.
    await askFay('../../functions/v1/ruzu-delete-account', { phone: `+237${fay.number}` });

    await leaveChat(awa.page);
    // The computer is linked only after Eli and Fay have gone, so it meets their messages without
    // ever having seen them as members.
    const computer = await linkComputer(world, awa, { before });
    await openChat(computer.page, 'Choir');
    for (const name of ['Fay', 'Eli']) await press(computer.page, `I am ${name}`);
    await say(computer, 'From my computer', [ben, dan]);
    await leaveChat(computer.page);
    await press(computer.page, 'More');
    await press(computer.page, 'Starred messages');
    for (const name of ['Fay', 'Eli'])
      await computer.page.getByText(`I am ${name}`).filter({ visible: true }).waitFor();

    const cid = await askAwa('rpc/create_community', { title: 'Mile 4', about: 'All who live on the hill' });
    await askAwa('rpc/add_group_to_community', { cid, conv });
    await ben.page.goto(world.url);
    await chatLine(ben.page, 'Mile 4').click();
    await ben.page.getByRole('heading', { name: 'Mile 4' }).waitFor();
    // The community's id is passed where a group's id goes. Dan is made an admin before he writes
    // there.
    await askAwa('rpc/make_group_admin', { conv: cid, member: dan.id });
    await dan.page.goto(world.url);
    await openChat(dan.page, 'Mile 4');
    await say(dan, 'The road is closed', [ben]);
    // Notices about people wait for the newest messages.
    await ben.page.waitForTimeout(3000);
    // Compared with an empty list, so a failure prints the texts of the warnings themselves.
    assert.deepEqual(warnings, []);
  }),
);
