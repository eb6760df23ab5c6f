/*
 * Starts the program, reads the two addresses and phone numbers it prints, and signs up one person
 * in each of two tabs, who then exchange a message. Afterwards it stops the program and deletes
 * its data. The second round uses the same tabs, so whatever the browser kept from the first one
 * must not get in the way.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { test } from 'node:test';
import { chromium } from 'playwright-core';
import { root } from '../backend/root.ts';
import { startProgram } from '../tests/backend/harness.ts';
import { ownPort } from '../tests/ownPort.ts';
import { bubble, chatLine, findByNumber, send, signUp, waitForChat } from './steps.ts';

test('following the README connects two people, and works again in the same browser after the data were deleted', {
  timeout: 300_000,
}, async () => {
  // A subfolder, so that each round can delete it while the temporary folder around it stays until
  // the end.
  const data = join(mkdtempSync(join(tmpdir(), 'ruzuvavi-readme-')), 'data');
  const app = resolve(root, process.env.APP_FOLDER ?? 'dist/web');
  const browser = await chromium.launch({
    executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium',
    args: ['--no-sandbox'],
  });
  let program: Awaited<ReturnType<typeof startProgram>> | undefined;
  try {
    const context = await browser.newContext({ viewport: { width: 390, height: 844 }, locale: 'en-CM' });
    // The app waits a minute before it requests another code for the same number.
    context.setDefaultTimeout(90_000);
    const tabs = [await context.newPage(), await context.newPage()] as const;
    // Accounts of the deleted data can't go on.
    for (const tab of tabs) {
      await tab.addLocatorHandler(tab.getByText('You were logged out'), () =>
        tab.getByRole('button', { name: 'OK' }).click(),
      );
    }
    for (const round of [1, 2]) {
      program = await startProgram('--welcome', '--port', String(ownPort()), '--data', data, '--app', app);
      const { output } = program;
      // Each match holds an address up to its port and the first number after it, which starts
      // with 6 and may contain spaces.
      const told = () => [...output().matchAll(/(http:\/\/\S*localhost:\d+)\D+?(6[\d ]{8,})/g)];
      // The program prints the addresses shortly after the backend is ready.
      while (told().length < 2) await new Promise((resolve) => setTimeout(resolve, 50));
      const [[, home, first], [, second, other]] = told() as unknown as [string[], string[]];
      assert.match(second!, /\/\/two\.localhost/);
      await tabs[0].goto(home!);
      await signUp(tabs[0], 'Awa', undefined, first);
      await tabs[1].goto(second!);
      await signUp(tabs[1], 'Bih', undefined, other);
      await findByNumber(tabs[1], first!, 'Awa');
      await send(tabs[1], `Round ${round}`);
      await chatLine(tabs[0], 'Bih').click();
      await waitForChat(tabs[0], 'Bih');
      await bubble(tabs[0], `Round ${round}`).waitFor();
      program.child.kill('SIGINT');
      // The data may be deleted only after the program has ended, or it could still write to them.
      await program.ended;
      rmSync(data, { recursive: true, force: true });
    }
  } finally {
    await browser.close();
    // Matters when a round fails midway and its program still runs.
    program?.child.kill('SIGKILL');
    rmSync(resolve(data, '..'), { recursive: true, force: true });
  }
});
