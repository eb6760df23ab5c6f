/** Actions of users in the app, through what is on the screen. */
import assert from 'node:assert/strict';
import type { Locator, Page } from 'playwright-core';
import { button, field, press, untilCached } from './screen.ts';
import type { Person, Phone, World } from './world.ts';

export const TEST_CODE = '123456';

let numbers = 0;
/** A new phone number of MTN without the country code, as users type it. */
export const newNumber = () => `6${50_000_000 + ((process.pid * 101 + numbers++) % 4_900_000)}`;

/** Presses a button until `sign` appears. On a bad network the app may ask to try again. */
async function pressUntil(page: Page, name: string, sign: Locator): Promise<void> {
  const problem = page.getByText(/try again\.$/i).first();
  do {
    await button(page, name).click();
    await sign.or(problem).first().waitFor();
  } while (!(await sign.isVisible()));
}

/**
 * Signs up in three steps. Returns the phone number. `opens` is the element that appears after signing up when a link
 * was opened before.
 */
export async function signUp(page: Page, name: string, opens?: Locator, number = newNumber()): Promise<string> {
  await button(page, 'Get started').click();
  await field(page, 'Phone number').fill(number);
  await pressUntil(page, 'Send code', field(page, '6-digit code'));
  await field(page, '6-digit code').fill(TEST_CODE);
  await pressUntil(page, 'Confirm', field(page, 'Your name'));
  await field(page, 'Your name').fill(name);
  await pressUntil(page, 'Continue', opens ?? page.getByRole('heading', { name: `Welcome, ${name}!` }));
  return number;
}

export const chatsTab = (page: Page): Locator => page.getByRole('tab', { name: /^Chats/ });

/** The chat's row in the list, with name, time and last message. */
export const chatLine = (page: Page, name: string): Locator =>
  page.getByRole('button', { name: new RegExp(`^${name}(,|\\s).+`) }).first();

/** Finds a person by phone number and opens the chat. */
export async function findByNumber(page: Page, number: string, name: string): Promise<void> {
  // An empty chat list shows a second button with this name.
  await button(page, 'New chat').first().click();
  await button(page, 'Chat with a phone number').click();
  await field(page, 'Phone number').fill(number);
  await pressUntil(page, 'Find', page.getByText(name, { exact: true }).first());
  await pressUntil(page, 'Send a message', field(page, 'Message'));
  await waitForChat(page, name);
}

export async function waitForChat(page: Page, name: string): Promise<void> {
  await page.getByRole('heading', { name, exact: true }).waitFor();
  await field(page, 'Message').waitFor();
}

export async function openChat(page: Page, name: string): Promise<void> {
  await chatLine(page, name).click();
  await waitForChat(page, name);
}

export async function leaveChat(page: Page): Promise<void> {
  await button(page, 'Back').click();
  // A chat with a new person was opened from the contacts, which come next.
  const contacts = page.getByRole('heading', { name: 'New chat', exact: true });
  await chatsTab(page).or(contacts).first().waitFor();
  if (await contacts.isVisible()) await button(page, 'Back').click();
  await chatsTab(page).waitFor();
}

export async function send(page: Page, text: string): Promise<void> {
  await field(page, 'Message').fill(text);
  await button(page, 'Send').click();
  await bubble(page, text).waitFor();
}

/** Delivery states that the accessible name of an own message ends with. */
const STATUSES = 'Not sent\\. Tap to try again\\.|Sending|Sent|Delivered|Read';
const STATUS = new RegExp(`\\. (${STATUSES})$`);

/** Matches the states of messages that have reached the backend. */
export const ARRIVED = '(Sent|Delivered|Read)';

const escaped = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');

/** A message on the screen. With `status`, only an own message in that delivery state. */
export const bubble = (page: Page, text: string, status?: string): Locator => {
  const end = status ? `\\. ${status}` : `(\\. (${STATUSES}))?`;
  return page.getByRole('group', { name: new RegExp(`^([^:]+: )?${escaped(text)}${end}$`) });
};

/** The messages in the open chat, oldest first. */
export async function messagesIn(page: Page): Promise<string[]> {
  const found = await page.getByRole('group').evaluateAll((groups) =>
    groups
      .map((group) => ({ y: group.getBoundingClientRect().y, text: group.getAttribute('aria-label') ?? '' }))
      .sort((a, b) => a.y - b.y)
      .map(({ text }) => text),
  );
  return found.map((text) => text.replace(STATUS, ''));
}

/** Records every message that later pages show, even briefly. */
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

/** Waits until the open chat contains exactly these messages in this order. */
export async function expectMessages(page: Page, expected: readonly string[]): Promise<void> {
  const until = Date.now() + 30_000;
  let found = await messagesIn(page);
  while (found.join('\n') !== expected.join('\n') && Date.now() < until) {
    await page.waitForTimeout(50);
    found = await messagesIn(page);
  }
  assert.deepEqual(found, expected);
}

/** Opens a message's menu with a right click, which replaces the long press on phones. */
async function openMenu(page: Page, text: string): Promise<void> {
  await bubble(page, text).getByText(text).first().click({ button: 'right' });
}

/** An entry of a message's menu. */
export async function choose(page: Page, text: string, entry: string): Promise<void> {
  await openMenu(page, text);
  await page.getByRole('menuitem', { name: entry, exact: true }).click();
}

export async function reply(page: Page, to: string, text: string): Promise<void> {
  await choose(page, to, 'Reply');
  // The quoted message appears above the input field, with a cancel button.
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await button(page, 'Cancel').waitFor();
  await send(page, text);
}

export async function react(page: Page, to: string, emoji: string): Promise<void> {
  await openMenu(page, to);
  await button(page, emoji).click();
}

export const waitForReaction = (page: Page, text: string, emoji: string): Promise<void> =>
  bubble(page, text)
    .getByRole('button', { name: `${emoji} 1` })
    .waitFor();

/** Leaves the preview open. */
export async function pickPhoto(page: Page, photo: Buffer, caption: string): Promise<void> {
  await button(page, 'Send a photo').click();
  const choosing = page.waitForEvent('filechooser');
  await button(page, 'Photos & videos').click();
  await (await choosing).setFiles({ name: 'photo.jpg', mimeType: 'image/jpeg', buffer: photo });
  await field(page, 'Add a caption…').fill(caption);
}

/** `option` is a switch beside the caption, such as "View once". */
export async function sendPhoto(page: Page, photo: Buffer, caption: string, option?: string): Promise<void> {
  await pickPhoto(page, photo, caption);
  if (option) await page.getByLabel(option, { exact: true }).click();
  await press(page.getByRole('dialog'), 'Send');
}

/** Waits until a message's photo is decoded. */
export async function waitForPhoto(page: Page, caption: string): Promise<void> {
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
  await waitForChat(page, name);
}

/**
 * Loads an address like the browser's history. The app redirects other addresses to the start unless they are links.
 */
export async function returnTo(page: Page, address: string): Promise<void> {
  await untilCached(page);
  await page.evaluate((to) => history.pushState({ id: 'earlier' }, '', to), address);
  await page.reload({ waitUntil: 'networkidle' });
}

export async function signOut(page: Page): Promise<void> {
  await page.getByRole('tab', { name: 'Me' }).click();
  await button(page, 'Log out').click();
  // The app asks first if drafts would be lost or linked computers logged out.
  const question = button(page.getByRole('alert'), 'Log out');
  const start = button(page, 'Get started');
  await question.or(start).first().waitFor();
  if (await question.isVisible()) await question.click();
  await start.waitFor();
}

/** Links a new computer to the person's phone by typing the code that it shows. The phone ends at its linked devices. */
export async function linkComputer(
  world: World,
  { page }: Person,
  how: Parameters<World['phone']>[0] = {},
): Promise<Phone> {
  const allows = [...(how.allows ?? []), 'clipboard-read', 'clipboard-write'];
  const computer = await world.phone({ ...how, allows, at: `${world.url}/link` });
  await press(computer.page, 'Copy');
  await press(computer.page, 'OK');
  const code = await computer.page.evaluate(() => navigator.clipboard.readText());
  await page.getByRole('tab', { name: 'Me' }).click();
  await press(page, /^Linked devices/);
  await press(page, 'Link a computer');
  await field(page, 'Enter the code').fill(code);
  for (const name of ['Continue', 'Link computer', 'Done']) await press(page, name);
  await chatsTab(computer.page).waitFor();
  return computer;
}

export const openWallet = (page: Page): Promise<void> => page.getByRole('tab', { name: 'Wallet' }).click();

/** Adds a mobile money account with the person's own number, so that they can receive money. */
export async function setUpWallet({ page, number }: Pick<Person, 'page' | 'number'>): Promise<void> {
  await openWallet(page);
  await button(page, /Add your Mobile Money number/).click();
  // The app suggests the account's own number.
  await page.waitForFunction(
    () => document.querySelector<HTMLInputElement>('input[inputmode=tel], input[type=tel]')?.value,
  );
  assert.equal((await field(page, 'Mobile Money number').inputValue()).replace(/\D/g, ''), number);
  await button(page, 'Save').click();
  await button(page, /^My Mobile Money MTN MoMo|^My Mobile Money Orange/).waitFor();
}

/** Returns a function that sends requests to the backend as this phone's user. */
export function asker({ context }: Pick<Phone, 'context'>) {
  let from: { url: string; headers: Record<string, string> };
  context.on('request', (request) => {
    if (request.url().includes('/rest/v1/rpc/')) from = { url: request.url(), headers: request.headers() };
  });
  return async (path: string, body: object) => {
    const { apikey = '', authorization = '' } = from.headers;
    const answer = await fetch(`${from.url.split('rpc/')[0]}${path}`, {
      method: 'POST',
      headers: { apikey, authorization, 'content-type': 'application/json' },
      body: JSON.stringify(body),
    });
    const text = await answer.text();
    assert.ok(answer.ok, text);
    return text && JSON.parse(text);
  };
}
