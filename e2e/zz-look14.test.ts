import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { bubble, findByNumber, newGroup, openChat, photoShown, send, sendPhoto } from './steps.ts';
import { inWorld } from './world.ts';

const OUT = '/tmp/app14/shots';
const shot = async (page: Page, name: string) => {
  await page.waitForTimeout(500);
  await page.screenshot({ path: `${OUT}/${name}.png` });
};
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const open = async (page: Page, path: string) => {
  await page.evaluate((to) => {
    history.pushState({ id: 'x' }, '', to);
    location.reload();
  }, path);
  await page.waitForTimeout(2500);
};

const seen = new Map<string, string>();
async function audit(page: Page, where: string) {
  const found = await page.evaluate(() => {
    const out: string[] = [];
    const shown = (e: Element) => {
      const r = e.getBoundingClientRect();
      return (
        r.width > 0 && r.height > 0 && getComputedStyle(e).visibility !== 'hidden' && !e.closest('[aria-hidden=true]')
      );
    };
    const what = (e: Element) =>
      `${e.tagName.toLowerCase()}[${e.getAttribute('role') ?? ''}] "${(e.getAttribute('aria-label') ?? e.textContent ?? '').slice(0, 50)}" in ${(e.parentElement?.closest('[aria-label],[role]')?.getAttribute('aria-label') ?? e.parentElement?.closest('[role]')?.getAttribute('role') ?? '').slice(0, 40)}`;
    const nameOf = (e: Element): string => {
      const by = e.getAttribute('aria-labelledby');
      if (by)
        return by
          .split(' ')
          .map((id) => document.getElementById(id)?.textContent ?? '')
          .join(' ')
          .trim();
      const own = e.getAttribute('aria-label');
      if (own) return own;
      if (e instanceof HTMLImageElement) return e.alt;
      let text = '';
      for (const c of e.childNodes) {
        if (c.nodeType === 3) text += c.textContent;
        else if (c instanceof Element && c.getAttribute('aria-hidden') !== 'true') text += ` ${nameOf(c)}`;
      }
      return text.trim();
    };
    for (const e of document.querySelectorAll('img'))
      if (
        shown(e) &&
        !e.hasAttribute('alt') &&
        !e.getAttribute('aria-label') &&
        !['none', 'presentation'].includes(e.getAttribute('role') ?? '')
      )
        out.push(`img without alt: ${what(e)}`);
    for (const e of document.querySelectorAll('[role=img],svg[role=img]'))
      if (shown(e) && !nameOf(e)) out.push(`role img without name: ${what(e)}`);
    for (const e of document.querySelectorAll('[role=menuitem]'))
      if (!e.closest('[role=menu],[role=menubar],[role=group]')) out.push(`menuitem without menu: ${what(e)}`);
    for (const e of document.querySelectorAll('[role=tab]'))
      if (!e.closest('[role=tablist]')) out.push(`tab without list: ${what(e)}`);
    for (const e of document.querySelectorAll('[role=heading]'))
      if (!e.getAttribute('aria-level')) out.push(`heading without level: ${what(e)}`);
    for (const e of document.querySelectorAll('h1,h2,h3,h4'))
      if (shown(e) && !nameOf(e)) out.push(`empty heading: ${what(e)}`);
    for (const e of document.querySelectorAll('[role=dialog],[role=alertdialog],[aria-modal=true]'))
      if (!e.getAttribute('aria-label') && !e.getAttribute('aria-labelledby'))
        out.push(`dialog without name: ${what(e)}`);
    for (const e of document.querySelectorAll(
      'button,[role=button],[role=link],a[href],[role=switch],[role=checkbox],[role=radio],[role=tab],[role=menuitem],[role=progressbar],[role=slider],[role=meter]',
    )) {
      if (!shown(e)) continue;
      if (!nameOf(e)) out.push(`control without name: ${what(e)}`);
      const inner = e.querySelector('button,[role=button],a[href],input,[tabindex]:not([tabindex="-1"])');
      if (inner && shown(inner)) out.push(`nested control: ${what(e)} > ${what(inner)}`);
      const label = e.getAttribute('aria-label');
      const text = (e as HTMLElement).innerText?.replace(/\s+/g, ' ').trim();
      const norm = (s: string) =>
        s
          .toLowerCase()
          .replace(/[^\p{L}\p{N}]+/gu, ' ')
          .trim();
      if (label && text && norm(text) && !norm(label).includes(norm(text)))
        out.push(`label differs: "${label.slice(0, 60)}" shows "${text.slice(0, 60)}"`);
    }
    for (const e of document.querySelectorAll('input,textarea,select'))
      if (shown(e) && !nameOf(e) && !(e as HTMLInputElement).labels?.length && !(e as HTMLInputElement).title)
        out.push(`field without name: ${what(e)} ${(e as HTMLInputElement).placeholder}`);
    for (const e of document.querySelectorAll(
      '[aria-hidden=true] button,[aria-hidden=true] [tabindex="0"],[aria-hidden=true] input',
    )) {
      const r = e.getBoundingClientRect();
      if (r.width && getComputedStyle(e).visibility !== 'hidden' && getComputedStyle(e).display !== 'none')
        out.push(`hidden but focusable: ${what(e)}`);
    }
    for (const e of document.querySelectorAll('div[aria-label]:not([role]),span[aria-label]:not([role])'))
      if (shown(e)) out.push(`aria-label without role: ${what(e)}`);
    const roles =
      'button,link,img,group,heading,tab,tablist,dialog,alert,alertdialog,menu,menuitem,switch,checkbox,radio,radiogroup,list,listitem,textbox,progressbar,search,searchbox,presentation,none,status,slider,timer,article,separator,toolbar,region,main,navigation,combobox,spinbutton,complementary,banner'.split(
        ',',
      );
    for (const e of document.querySelectorAll('[role]'))
      if (!roles.includes(e.getAttribute('role')!)) out.push(`odd role: ${what(e)}`);
    for (const [attr, ok] of [
      ['aria-checked', ['checkbox', 'radio', 'switch', 'menuitemradio', 'option', 'menuitemcheckbox']],
      ['aria-selected', ['tab', 'option', 'row']],
      ['aria-pressed', ['button', null]],
      ['aria-expanded', ['button', 'combobox', 'link', 'tab', 'menuitem', null]],
    ] as const)
      for (const e of document.querySelectorAll(`[${attr}]`))
        if (!(ok as readonly (string | null)[]).includes(e.getAttribute('role')))
          out.push(`${attr} not allowed: ${what(e)}`);
    for (const e of document.querySelectorAll('[role=checkbox],[role=radio],[role=switch]'))
      if (!e.hasAttribute('aria-checked')) out.push(`no aria-checked: ${what(e)}`);
    if (!document.documentElement.lang) out.push('no lang');
    if (!document.title) out.push('no title');
    return [...new Set(out)];
  });
  for (const one of found)
    if (!seen.has(one)) {
      seen.set(one, where);
      console.error(`AUDIT ${where}: ${one}`);
    }
}

test('look', { timeout: 560_000 }, () =>
  inWorld({}, async (world) => {
    const fresh = await world.phone();
    await fresh.page.waitForTimeout(1500);
    await audit(fresh.page, 'welcome');
    await button(fresh.page, 'Get started').click();
    await audit(fresh.page, 'phone');
    await fresh.page.getByRole('textbox', { name: 'Phone number', exact: true }).fill('671234567');
    await fresh.page.setViewportSize({ width: 360, height: 640 });
    await button(fresh.page, 'Send code').click();
    await fresh.page.getByRole('textbox', { name: '6-digit code' }).waitFor();
    await audit(fresh.page, 'code');
    await shot(fresh.page, 'code');
    await button(fresh.page, /code from your old phone|I have a/i)
      .first()
      .click()
      .catch(() => {});
    await shot(fresh.page, 'code-transfer');
    await audit(fresh.page, 'transfer');
    await fresh.page.close();

    const awa = await world.person('Awa');
    const bih = await world.person('Bih');
    const { page } = awa;
    await page.setViewportSize({ width: 360, height: 640 });
    await audit(page, 'empty chats');
    await findByNumber(page, bih.number, bih.name);
    await send(page, 'Hello you https://example.com');
    const jpg = await page.screenshot({ type: 'jpeg' });
    await sendPhoto(page, jpg, 'A photo');
    await photoShown(page, 'A photo');
    await openChat(bih.page, 'Awa');
    await send(bih.page, 'And you');
    await audit(page, 'chat');
    await bubble(page, 'Hello you')
      .first()
      .click({ button: 'right' })
      .catch(() => {});
    await page.getByText('Hello you').first().click({ button: 'right' });
    await shot(page, 'menu2');
    await audit(page, 'message menu');
    await page.keyboard.press('Escape');
    await button(page, 'More options').click();
    await page.waitForTimeout(400);
    await audit(page, 'chat menu');
    await page.keyboard.press('Escape');
    await page.waitForTimeout(400);
    await page
      .getByRole('group')
      .filter({ hasText: 'A photo' })
      .getByRole('button', { name: 'Photo', exact: true })
      .click();
    await page.waitForTimeout(900);
    await audit(page, 'viewer');
    await page.keyboard.press('Escape');
    await page.waitForTimeout(400);
    await button(page, 'Send a photo').click();
    await page.waitForTimeout(400);
    await audit(page, 'attach');
    const chat = new URL(page.url()).pathname;
    await open(page, '/chats');
    await newGroup(page, 'Kitchen', [bih.name]);
    await send(page, 'Who brings the drinks?');
    const group = new URL(page.url()).pathname;
    await audit(page, 'group chat');
    for (const path of [
      '/chats',
      '/calls',
      '/wallet',
      '/me',
      group.replace('chat', 'group'),
      `/contact/${bih.id}`,
      '/contacts',
      '/new-chat',
      '/new-group',
      '/settings/privacy',
      '/settings/chats',
      '/settings/notifications',
      '/settings/encryption',
      '/settings/storage',
      '/settings/calls',
      '/help',
      '/profile-edit',
      '/settings/pin',
      '/settings/devices',
      '/settings/transfer',
      '/starred',
      '/archived',
      '/channels',
      '/communities',
      '/broadcast',
      '/legal',
      '/forward?ids=1',
    ]) {
      await open(page, path);
      await audit(page, path);
    }
    await open(page, chat);
    await shot(page, 'end');
  }),
);
