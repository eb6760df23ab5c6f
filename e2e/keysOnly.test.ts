/** The main roads without a mouse. Checks where the focus is, and what a screen reader reads out by itself. */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Locator, Page } from 'playwright-core';
import { button, field } from './screen.ts';
import { openShop, openWallet } from './sellers.ts';
import { bubble, chatLine, chatsTab, leaveChat, newNumber, openChat, send, sendPhoto, TEST_CODE } from './steps.ts';
import { inWorld } from './world.ts';

/** Longer than any way through a page with the Tab key. */
const MAX_STOPS = 80;

/**
 * Kept in memory, so that both the file chooser and Bih's photo can use it without a file on disk.
 */
const PHOTO = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==',
  'base64',
);

/**
 * The list that listen fills inside the page and hear reads from the test.
 */
type Heard = Window & { heard: string[] };

/** Records what screen readers read out: changes in regions that were on the page before. */
function listen() {
  // This function is sent to the page as text, so it can use only what is declared inside it. Each
  // full page load runs it again and starts with an empty list.
  const heard: string[] = [];
  const known = new WeakSet<Element>();
  (window as unknown as Heard).heard = heard;
  // The order matters: changes are checked against the known regions first, and new regions are
  // added last. A region that arrives with "Sent" already in it is therefore not recorded, but
  // when its text changes later, it is.
  new MutationObserver((changes) => {
    const regions = new Set<Element>();
    for (const { target } of changes) {
      // A change of characters has a text node as its target, and closest exists only on elements,
      // so the search starts from the parent.
      const region = (target instanceof Element ? target : target.parentElement)?.closest('[aria-live=polite]');
      if (region && known.has(region)) regions.add(region);
    }
    // The set holds a region once, however many changes one batch brought, and an emptied region
    // says nothing.
    for (const { textContent } of regions) if (textContent) heard.push(textContent);
    for (const region of document.querySelectorAll('[aria-live=polite]')) known.add(region);
  }).observe(document, { childList: true, subtree: true, characterData: true });
}

/**
 * Looks for a part of the text in everything heard since the last full page load, so an earlier
 * announcement counts too. When the wait runs out, the failure lists what was heard instead.
 */
const hear = (page: Page, text: string) =>
  page
    .waitForFunction((wanted) => (window as unknown as Heard).heard.some((one) => one.includes(wanted)), text)
    .catch(async () => {
      const heard = await page.evaluate(() => (window as unknown as Heard).heard);
      assert.fail(`"${text}" was not read out, only: ${heard.join(' | ')}`);
    });

/**
 * Waits for the focus rather than checking once, since the page may move it a little after the
 * element appears. The handle lets the page compare this very node with the focused one.
 */
async function expectFocus(element: Locator): Promise<void> {
  await element.waitFor();
  const handle = await element.elementHandle();
  await element
    .page()
    .waitForFunction((one) => one === document.activeElement, handle)
    .catch(async () => {
      const found = await element.page().evaluate(() => document.activeElement?.outerHTML.slice(0, 300));
      assert.fail(`The focus is not on ${element}, but on ${found}`);
    });
}

/** Presses this key until the element has the focus. */
async function walkTo(element: Locator, key = 'Tab'): Promise<void> {
  const { keyboard } = element.page();
  let handle = await element.elementHandle();
  for (let stops = 0; stops < MAX_STOPS; stops++) {
    // There are three answers: the element has the focus, it is on the page without it, or its
    // node has been removed. In the last case the page has drawn it anew, and a fresh handle is
    // fetched before the next key.
    const at = await handle!.evaluate((one) => (one === document.activeElement ? 'it' : one.isConnected && 'another'));
    if (at === 'it') return;
    if (!at) handle = await element.elementHandle();
    await keyboard.press(key);
  }
  // The check comes before each key, so an element that already has the focus needs none. With 80
  // rounds, an element is accepted after 79 presses at most; the 80th press is followed by this
  // failure.
  assert.fail(`The keyboard does not reach ${element}`);
}

/**
 * The way there is always by Tab. The given key is pressed only on arrival, such as a space for a
 * switch.
 */
async function press(element: Locator, key = 'Enter'): Promise<void> {
  await walkTo(element);
  await element.page().keyboard.press(key);
}

/**
 * Types at the place of the cursor and doesn't clear the field first.
 */
async function write(element: Locator, text: string): Promise<void> {
  await walkTo(element);
  await element.page().keyboard.type(text);
}

test('everything important works with keys only, and is read out', { timeout: 300_000 }, () =>
  inWorld({}, async (world) => {
    // Bih needs the shop for the order and the wallet for the payment further down.
    const bih = await world.person('Bih', { allows: ['microphone'] });
    await openShop(world, bih, { name: 'Mama Bih', category: 'food', city: 'Douala' }, [
      { name: 'Ndolé', price: 3500 },
    ]);
    await openWallet(world, bih);
    // Only a phone, without an account, because signing up is part of what the keys must manage.
    const awa = await world.phone({
      allows: ['microphone'],
      // The listener must be there before the app loads, or the first regions would be missed. The
      // result of the call is thrown away, so that this returns nothing.
      before: async (page) => void (await page.addInitScript(listen)),
    });
    const { page } = awa;
    const { keyboard } = page;
    // A locator looks the field up each time it is used, so this one serves every chat that Awa
    // opens.
    const message = field(page, 'Message');

    // Signs up in another language, then returns to English.
    await press(page.getByRole('radio', { name: 'Français' }), ' ');
    await button(page, 'Commencer').waitFor();
    // French was chosen with a space and English is chosen with Enter, so both keys have to work
    // on these.
    await press(page.getByRole('radio', { name: 'English' }));
    await press(button(page, 'Get started'));
    await write(field(page, 'Phone number'), newNumber());
    await press(button(page, 'Send code'));
    await write(field(page, '6-digit code'), TEST_CODE);
    await press(button(page, 'Confirm'));
    await write(field(page, 'Your name'), 'Awa');
    await press(button(page, 'Continue'));
    await chatsTab(page).waitFor();

    // Finds somebody, writes and hears the answer.
    await press(button(page, 'New chat').first());
    // On a new page the focus belongs on the heading, and the title must follow, so that a screen
    // reader tells where the user is.
    await expectFocus(page.getByRole('heading', { name: 'New chat', exact: true }));
    await page.waitForFunction(() => document.title.startsWith('New chat'));
    await press(button(page, 'Chat with a phone number'));
    await write(field(page, 'Phone number'), bih.number);
    await press(button(page, 'Find'));
    await press(button(page, 'Send a message'));
    await expectFocus(message);
    await keyboard.type('Hello');
    await press(button(page, 'Send'));
    await bubble(page, 'Hello').waitFor();
    // The Send button had the focus a moment ago. It must go back to the field, so that the next
    // message can be typed at once.
    await expectFocus(message);
    await openChat(bih.page, 'Awa');
    await send(bih.page, 'How are you?');
    await hear(page, 'Bih: How are you?');

    // Answers and deletes from the menu of a message.
    const openMenu = async (text: string) => {
      // Expects the focus to be in the message field. The messages come before it in the page, so
      // the way to them is backwards.
      await walkTo(bubble(page, text).locator('.row-tap').first(), 'Shift+Tab');
      await keyboard.press('Enter');
      await page.getByRole('menu').waitFor();
    };
    const choose = async (name: string) => {
      // The menu has to take the focus by itself; after that the arrow keys move between its
      // items.
      await expectFocus(page.getByRole('menuitem').first());
      await walkTo(page.getByRole('menuitem', { name, exact: true }), 'ArrowDown');
      await keyboard.press('Enter');
    };
    await openMenu('How are you?');
    await choose('Reply');
    await expectFocus(message);
    await keyboard.type('Fine');
    await press(button(page, 'Send'));
    await bubble(bih.page, 'Fine').waitFor();
    await openMenu('Fine');
    await choose('Delete');
    await press(button(page, 'Delete for everyone'));
    // Gone from Bih's page, not just from Awa's.
    await bubble(bih.page, 'Fine').waitFor({ state: 'detached' });

    // Sends a voice message.
    await press(button(page, 'Record a voice message'));
    // The focus moves to the send button when recording starts, so Enter alone sends it after a
    // second of sound.
    await expectFocus(button(page, 'Send voice message'));
    await page.waitForTimeout(1000);
    await keyboard.press('Enter');
    await bubble(bih.page, '🎤 Voice message').waitFor();
    await expectFocus(message);

    // Sends a photo.
    const attach = async (name: string) => {
      // Like openMenu, this goes backwards from the message field. The same button leads to photos
      // and to sending money.
      await walkTo(button(page, 'Send a photo'), 'Shift+Tab');
      await keyboard.press('Enter');
      await press(button(page, name));
    };
    // The wait has to start before the button is pressed, or the chooser could open unnoticed. It
    // is awaited only afterwards.
    const choosing = page.waitForEvent('filechooser');
    await attach('Photos & videos');
    await (await choosing).setFiles({ name: 'photo.png', mimeType: 'image/png', buffer: PHOTO });
    await write(field(page, 'Add a caption…'), 'The market');
    // The search stays inside the dialog, because the chat has a Send button of its own.
    await press(page.getByRole('dialog').getByRole('button', { name: 'Send', exact: true }));
    await bubble(page, '📷 Photo').waitFor();
    await expectFocus(message);
    await sendPhoto(bih.page, PHOTO, 'Plantains too?');
    await hear(page, 'Plantains too?');

    // Calls.
    await press(button(page, 'Voice call'));
    // An incoming call takes the focus at once, so Bih answers with one key and doesn't have to
    // look for the button.
    await expectFocus(button(bih.page, 'Answer'));
    await bih.page.keyboard.press('Enter');
    // The call can be minimised once it is answered.
    await button(page, 'Minimise').waitFor();
    // The Answer button had the focus until now. The heading with the caller's name takes it over,
    // so it isn't lost.
    await expectFocus(bih.page.getByRole('heading', { name: 'Awa' }));
    await press(button(page, 'Minimise'));
    await expectFocus(message);
    await press(button(bih.page, 'Hang up'));
    await expectFocus(field(bih.page, 'Message'));
    await hear(page, 'Call ended');

    // Pays.
    await attach('Send money');
    await write(field(page, 'Amount'), '2500');
    await write(field(page, 'What are you buying?'), 'Rice');
    // The button repeats the amount with a separator: 2500 typed becomes 2,500 FCFA.
    await press(button(page, 'Pay 2,500 FCFA'));
    await press(button(page, 'Done'));
    await hear(page, '2,500 FCFA');
    await expectFocus(message);

    // Searches and reports.
    const openOption = async (name: string) => {
      await press(button(page, 'More options'));
      // The options are buttons in a dialog, not menu items, but the arrow keys must move through
      // them in the same way.
      await walkTo(page.getByRole('dialog').getByRole('button', { name, exact: true }), 'ArrowDown');
      await keyboard.press('Enter');
    };
    await openOption('Search');
    await expectFocus(field(page, 'Search in this chat'));
    await keyboard.type('How are');
    // Of the texts in this chat only "How are you?" contains these words, so the count is one.
    await hear(page, '1 result');
    await keyboard.press('Escape');
    await expectFocus(message);
    await openOption('Report');
    await press(button(page, 'Scam or fraud'));
    await hear(page, 'Report sent.');
    await expectFocus(page.getByRole('heading', { name: 'Report sent. Thank you.' }));
    await press(button(page, 'Done'));

    // Back in the list the focus is on the chat again.
    await press(button(page, 'Back'));
    // The chat was opened from this page, so Back leads here first. Without the wait, the next
    // Back could be pressed on the page that is still closing.
    await page.getByRole('heading', { name: 'New chat', exact: true }).waitFor();
    await press(button(page, 'Back'));
    await press(chatLine(page, 'Bih'));
    await expectFocus(message);
    await press(button(page, 'Back'));
    // Not at the top of the list, but on the line that was opened, so the user goes on from the
    // same place.
    await expectFocus(chatLine(page, 'Bih'));

    // Looks at a status, which stays until the next key.
    await leaveChat(bih.page);
    await bih.page.getByRole('tab', { name: 'Discover' }).click();
    await button(bih.page, 'Text status').click();
    await field(bih.page, 'Type a status').fill('Plantains today');
    await button(bih.page, 'Send').click();
    await button(bih.page, 'Text status').waitFor();
    await press(page.getByRole('tab', { name: /^Discover/ }));
    await press(button(page, 'Bih'));
    await hear(page, 'Plantains today');
    await expectFocus(button(page, 'Bih'));
    // Nothing on the page may be moving while the status is open, so no running animation can
    // carry it on to the next one.
    assert.equal(await page.evaluate(() => document.getAnimations().some((one) => one.playState === 'running')), false);
    await keyboard.press('Escape');

    // Orders.
    await press(button(page, /^Mama Bih/));
    await press(page.getByRole('link', { name: 'View shop profile' }));
    await press(button(page, 'Catalogue').first());
    await press(button(page, /^Ndolé/));
    await press(button(page, 'Add to order'));
    await hear(page, 'View order · 1 item');
    await press(button(page, /^View order/));
    await press(button(page, 'Send order'));
    // One Ndolé at 3500 makes the order's total, which the chat now offers to pay.
    await button(page, 'Pay 3,500 FCFA').waitFor();

    // Changes a privacy setting.
    while (!(await chatsTab(page).isVisible())) {
      // The number of pages to go back through isn't fixed, so this repeats until the tabs show.
      // The handle keeps hold of this page's button: a locator would also match the one on the
      // next page, and the wait for it to hide might never end.
      const back = await button(page, 'Back').elementHandle();
      await press(button(page, 'Back'));
      await back!.waitForElementState('hidden');
      // Between two pages neither may be visible. Waiting for one of them keeps the loop from
      // judging too early, and first is needed because both may be there.
      await chatsTab(page).or(button(page, 'Back')).first().waitFor();
    }
    await press(page.getByRole('tab', { name: /^Me/ }));
    await press(button(page, /^Privacy/));
    await press(page.getByRole('switch', { name: /^Read receipts/ }), ' ');
    // Read receipts start switched on, so one press must turn them off.
    await page.getByRole('switch', { name: /^Read receipts/, checked: false }).waitFor();
    assert.deepEqual([...awa.errors, ...bih.errors], []);
  }),
);
