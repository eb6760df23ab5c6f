/** Signs in with SMS codes. Needed for a number's second phone, because the test code works only on the first one. */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { json } from 'node:stream/consumers';
import type { TestContext } from 'node:test';
import type { Page } from 'playwright-core';
import { chatsTab } from './steps.ts';

/** Starts a mock SMS provider. Only backends started afterwards use it. */
export async function startSms(t: TestContext) {
  const provider = createServer(async (request, response) => {
    provider.emit('sms', await json(request));
    response.end('{}');
  });
  await once(provider.listen(0, '127.0.0.1'), 'listening');
  const { port } = provider.address() as AddressInfo;
  Object.assign(process.env, { SMS_URL: `http://127.0.0.1:${port}`, SMS_KEY: 'key' });
  t.after(() => {
    provider.close();
    delete process.env.SMS_URL;
    delete process.env.SMS_KEY;
  });

  return async function signIn(page: Page, number: string, newName?: string): Promise<void> {
    const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
    const fill = (name: string, text: string) => page.getByLabel(name, { exact: true }).fill(text);
    await press('Get started');
    await fill('Phone number', number);
    const sent = once(provider, 'sms', { signal: AbortSignal.timeout(30_000) });
    const [[{ text }]] = await Promise.all([sent, press('Send code')]);
    await fill('6-digit code', /\d{6}/.exec(text)![0]);
    await press('Confirm');
    if (!newName) return;
    await fill('Your name', newName);
    await press('Continue');
    await chatsTab(page).waitFor();
  };
}
