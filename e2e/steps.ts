/** What people do with the app, by what is on the screen. */
import assert from 'node:assert/strict';
import type { Locator, Page } from 'playwright-core';
import { button, field } from './screen.ts';
import type { Person } from './world.ts';

export const TEST_CODE = '123456';

let numbers = 0;
/** As it is typed, without the country's code. */
export const newNumber = () => `6${50_000_000 + ((process.pid * 101 + numbers++) % 9_000_000)}`;

/** Presses a button until what it leads to is there: on a bad network the app may ask to try again. */
async function insist(page: Page, name: string, sign: Locator): Promise<void> {
  const problem = page.getByText(/try again\.$/i).first();
  do {
    await button(page, name).click();
    await sign.or(problem).first().waitFor();
  } while (!(await sign.isVisible()));
}

/**
 * Goes through the three steps to a new account; gives the number that others find it by. `opens` is what shows then, where a
 * link was opened before.
 */
export async function signUp(page: Page, name: string, opens?: Locator, number = newNumber()): Promise<string> {
  await button(page, 'Get started').click();
  await field(page, 'Phone number').fill(number);
  await insist(page, 'Send code', field(page, '6-digit code'));
  await field(page, '6-digit code').fill(TEST_CODE);
  await insist(page, 'Confirm', field(page, 'Your name'));
  await field(page, 'Your name').fill(name);
  await insist(page, 'Continue', opens ?? page.getByRole('heading', { name: `Welcome, ${name}!` }));
  return number;
}

export const chatsTab = (page: Page): Locator => page.getByRole('tab', { name: /^Chats/ });

/** The chat's line in the list: who, when, and the last words. */
export const chatLine = (page: Page, name: string): Locator =>
  page.getByRole('button', { name: new RegExp(`^${name}(,|\\s).+`) }).first();

/** Looks somebody up by phone number and opens the chat. */
export async function findByNumber(page: Page, number: string, name: string): Promise<void> {
  // An empty list offers it once more.
  await button(page, 'New chat').first().click();
  await button(page, 'Chat with a phone number').click();
  await field(page, 'Phone number').fill(number);
  await insist(page, 'Find', page.getByText(name, { exact: true }).first());
  await insist(page, 'Send a message', field(page, 'Message'));
  await inChat(page, name);
}

export async function inChat(page: Page, name: string): Promise<void> {
  await page.getByRole('heading', { name, exact: true }).waitFor();
  await field(page, 'Message').waitFor();
}

export async function openChat(page: Page, name: string): Promise<void> {
  await chatLine(page, name).click();
  await inChat(page, name);
}

export async function leaveChat(page: Page): Promise<void> {
  await button(page, 'Back').click();
  await chatsTab(page).waitFor();
}

export async function send(page: Page, text: string): Promise<void> {
  await field(page, 'Message').fill(text);
  await button(page, 'Send').click();
  await bubble(page, text).waitFor();
}

/** What is said of one's own messages after their words. */
const STATUSES = 'Not sent\\. Tap to try again\\.|Sending|Sent|Delivered|Read';
const STATUS = new RegExp(`\\. (${STATUSES})$`);

/** Of a message that the backend has. */
export const ARRIVED = '(Sent|Delivered|Read)';

const escaped = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');

/** A message on the screen, whoever wrote it; with `status` only one's own that is so far. */
export const bubble = (page: Page, text: string, status?: string): Locator => {
  const end = status ? `\\. ${status}` : `(\\. (${STATUSES}))?`;
  return page.getByRole('group', { name: new RegExp(`^([^:]+: )?${escaped(text)}${end}$`) });
};

/** What stands in the open chat, from the oldest to the newest. */
export async function messagesIn(page: Page): Promise<string[]> {
  const found = await page.getByRole('group').evaluateAll((groups) =>
    groups
      .map((group) => ({ y: group.getBoundingClientRect().y, text: group.getAttribute('aria-label') ?? '' }))
      .sort((a, b) => a.y - b.y)
      .map(({ text }) => text),
  );
  return found.map((text) => text.replace(STATUS, ''));
}

/** Notes all messages that the next pages show, be it for a moment. */
export async function watchMessages(page: Page): Promise<() => Promise<(string | null)[]>> {
  type Watched = Window & { shown: Set<string | null> };
  await page.addInitScript(() => {
    const shown = new Set<string | null>();
    (window as unknown as Watched).shown = shown;
    new MutationObserver(() => {
      for (const group of document.querySelectorAll('[role=group]')) shown.add(group.getAttribute('aria-label'));
    }).observe(document, { childList: true, subtree: true });
  });
  return () => page.evaluate(() => [...(window as unknown as Watched).shown]);
}

/** Waits until the open chat says just this, in this order. */
export async function expectMessages(page: Page, expected: readonly string[], patience = 15_000): Promise<void> {
  const until = Date.now() + patience;
  let found = await messagesIn(page);
  while (found.join('\n') !== expected.join('\n') && Date.now() < until) {
    await page.waitForTimeout(50);
    found = await messagesIn(page);
  }
  assert.deepEqual(found, expected);
}

/** Opens the menu of a message, as a long press does on a phone. */
async function openMenu(page: Page, text: string): Promise<void> {
  await bubble(page, text).getByText(text).first().click({ button: 'right' });
}

export async function reply(page: Page, to: string, text: string): Promise<void> {
  await openMenu(page, to);
  await page.getByRole('menuitem', { name: 'Reply', exact: true }).click();
  // What is replied to stands above the field, with a way out.
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await button(page, 'Cancel').waitFor();
  await send(page, text);
}

export async function react(page: Page, to: string, emoji: string): Promise<void> {
  await openMenu(page, to);
  await button(page, emoji).click();
}

export const reactionShown = (page: Page, text: string, emoji: string): Promise<void> =>
  bubble(page, text)
    .getByRole('button', { name: `${emoji} 1` })
    .waitFor();

export async function sendPhoto(page: Page, photo: Buffer, caption: string): Promise<void> {
  await button(page, 'Send a photo').click();
  const choosing = page.waitForEvent('filechooser');
  await button(page, 'Photos & videos').click();
  await (await choosing).setFiles({ name: 'photo.jpg', mimeType: 'image/jpeg', buffer: photo });
  await field(page, 'Add a caption…').fill(caption);
  await page.getByRole('dialog').getByRole('button', { name: 'Send', exact: true }).click();
}

/** Waits until the picture of a message is there to see. */
export async function photoShown(page: Page, caption: string): Promise<void> {
  const picture = page.getByRole('group').filter({ hasText: caption }).locator('img').last();
  await picture.evaluate((image: HTMLImageElement) => image.decode());
}

export async function newGroup(page: Page, name: string, members: readonly string[]): Promise<void> {
  await button(page, 'More').click();
  await button(page, 'New group').last().click();
  for (const member of members) await page.getByRole('checkbox', { name: new RegExp(`^${member}`) }).click();
  await button(page, 'Next').click();
  await field(page, 'Group name').fill(name);
  await button(page, 'Create group').click();
  await inChat(page, name);
}

/** Loads an address as the browser's history does. Opened in any other way, only links lead further than the start. */
export async function returnTo(page: Page, address: string): Promise<void> {
  await page.evaluate((to) => history.pushState({ id: 'earlier' }, '', to), address);
  await page.reload({ waitUntil: 'networkidle' });
}

export async function signOut(page: Page): Promise<void> {
  await page.getByRole('tab', { name: 'Me' }).click();
  await button(page, 'Log out').click();
  await button(page, 'Get started').waitFor();
}

export const openWallet = (page: Page): Promise<void> => page.getByRole('tab', { name: 'Wallet' }).click();

/** Gives somebody the mobile money account on which they receive: the number they signed in with. */
export async function setUpWallet({ page, number }: Pick<Person, 'page' | 'number'>): Promise<void> {
  await openWallet(page);
  await button(page, /Add your Mobile Money number/).click();
  // The account's own number is offered.
  await page.waitForFunction(
    () => document.querySelector<HTMLInputElement>('input[inputmode=tel], input[type=tel]')?.value,
  );
  assert.equal((await field(page, 'Mobile Money number').inputValue()).replace(/\D/g, ''), number);
  await button(page, 'Save').click();
  await button(page, /^My Mobile Money MTN MoMo|^My Mobile Money Orange/).waitFor();
}
