import assert from 'node:assert/strict';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { test } from 'node:test';
import { chromium, type Page } from 'playwright-core';
import { root } from '../backend/root.ts';
import { startProgram } from '../tests/backend/harness.ts';
import { bubble, chatLine, findByNumber, inChat, send, TEST_CODE } from './steps.ts';

/** Signs in as the README says, with a number that the terminal showed. */
async function signIn(page: Page, number: string, name: string): Promise<void> {
  const press = (label: string) => page.getByRole('button', { name: label, exact: true }).click();
  const fill = (label: string, text: string) => page.getByRole('textbox', { name: label, exact: true }).fill(text);
  await press('Get started');
  await fill('Phone number', number);
  await press('Send code');
  await fill('6-digit code', TEST_CODE);
  await press('Confirm');
  await fill('Your name', name);
  await press('Continue');
  await page.getByRole('heading', { name: `Welcome, ${name}!` }).waitFor();
}

test('the README leads two people to each other, and again in the same browser after the data were deleted', {
  timeout: 300_000,
}, async () => {
  const data = join(mkdtempSync(join(tmpdir(), 'ruzuvavi-readme-')), 'data');
  const app = resolve(root, process.env.APP_FOLDER ?? 'dist/web');
  const browser = await chromium.launch({
    executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium',
    args: ['--no-sandbox'],
  });
  let port = '0';
  try {
    const context = await browser.newContext({ viewport: { width: 390, height: 844 }, locale: 'en-CM' });
    context.setDefaultTimeout(Number(process.env.PATIENCE ?? 30_000));
    const tabs = [await context.newPage(), await context.newPage()] as const;
    for (const round of [1, 2]) {
      const program = await startProgram('--welcome', '--port', port, '--data', data, '--app', app);
      port = new URL(program.url!).port;
      const told = [...program.output().matchAll(/(http:\/\/\S*localhost:\d+)\D+?(6[\d ]{8,})/g)];
      const [[, home, first], [, second, other]] = told as unknown as [string[], string[]];
      assert.match(second!, /\/\/two\.localhost/);
      await tabs[0].goto(home!);
      await signIn(tabs[0], first!.replaceAll(' ', ''), 'Awa');
      await tabs[1].goto(second!);
      await signIn(tabs[1], other!.replaceAll(' ', ''), 'Bih');
      await findByNumber(tabs[1], first!.replaceAll(' ', ''), 'Awa');
      await send(tabs[1], `Round ${round}`);
      await chatLine(tabs[0], 'Bih').click();
      await inChat(tabs[0], 'Bih');
      await bubble(tabs[0], `Round ${round}`).waitFor();
      program.child.kill('SIGINT');
      await program.ended;
      rmSync(data, { recursive: true, force: true });
    }
  } finally {
    await browser.close();
    rmSync(resolve(data, '..'), { recursive: true, force: true });
  }
});
