import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { bubble, findByNumber, openChat, send, signUp } from './steps.ts';
import { inWorld, type Phone } from './world.ts';

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const shot = (page: Page, name: string) => page.screenshot({ path: `/tmp/wal/shots/${name}.png` });

test('money', { timeout: 240_000 }, () =>
  inWorld({}, async (world) => {
    const [awaPhone, bihPhone] = await Promise.all([world.phone(), world.phone()]);
    const [awa, bih] = [awaPhone.page, bihPhone.page];
    const tokens = tokenOf(bihPhone);
    const [, number] = await Promise.all([signUp(awa, 'Awa'), signUp(bih, 'Bih')]);
    await findByNumber(awa, number, 'Bih');
    await send(awa, 'Hello');
    await openChat(bih, 'Awa');

    await button(awa, 'Send a photo').click();
    await shot(awa, 'attach');
    await button(awa, 'Send money').click();
    await awa.getByRole('textbox', { name: 'Amount' }).fill('2500');
    await shot(awa, 'sheet');
    await button(awa, 'Pay 2,500 FCFA').click();
    await awa.getByText(/hasn't added their Mobile Money/).waitFor();
    await shot(awa, 'refused');
    await tokens.addWallet(number);
    await button(awa, 'Pay 2,500 FCFA').click();
    await awa.waitForTimeout(1000);
    await shot(awa, 'busy');
    await button(awa, 'Done').waitFor();
    await shot(awa, 'done');
    await button(awa, 'Done').click();
    await awa.waitForTimeout(1500);
    await shot(awa, 'chat-awa');
    await shot(bih, 'chat-bih');
    assert.deepEqual(awaPhone.errors, []);
  }),
);

function tokenOf({ page }: Phone) {
  let headers: Record<string, string> = {};
  let url = '';
  page.on('request', (request) => {
    if (!request.url().includes('/rest/v1/rpc')) return;
    headers = request.headers();
    url = request.url().split('/rest/')[0]!;
  });
  return {
    async addWallet(number: string) {
      const { sub } = JSON.parse(atob(headers.authorization!.split('.')[1]!));
      const answer = await fetch(`${url}/rest/v1/wallet_profiles`, {
        method: 'POST',
        headers: { apikey: headers.apikey!, authorization: headers.authorization!, 'content-type': 'application/json' },
        body: JSON.stringify({ user_id: sub, momo_phone: `+237${number}`, momo_network: 'mtn' }),
      });
      assert.equal(answer.status, 201, await answer.text());
    },
  };
}
