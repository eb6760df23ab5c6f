/*
 * Photographs the wallet and payment pages for a new user on a small dark screen and a large light
 * one, with Bih as the person to be paid.
 */
import { test } from 'node:test';
import { inWorld } from './world.ts';

const DIR = '/tmp/w15';
test('look', { timeout: 400_000 }, () =>
  inWorld({}, async (world) => {
    const bih = await world.person('Bih Nkeng');
    for (const [name, width, height, scheme] of [['s-dark', 360, 640, 'dark'], ['w-light', 1440, 900, 'light']] as const) {
      const awa = await world.person('Awa', { before: async (page) => { await page.setViewportSize({ width, height }); await page.emulateMedia({ colorScheme: scheme }); } });
      const page = awa.page;
      // A start at 8 also makes the list below skip the four wallet pages. The dark run therefore
      // saves numbers 8 to 11, and the light run 0 to 7.
      let n = name === 's-dark' ? 8 : 0;
      const shot = async () => { await page.waitForTimeout(900); await page.screenshot({ path: `${DIR}/${name}-${n++}.png` }); };
      for (const path of [...(n ? [] : ['/wallet', '/wallet/security', '/wallet/qr', '/wallet/number']), `/pay/${bih.id}`, `/wallet/send?to=${bih.id}`, '/wallet/split']) {
        await page.goto(world.url + path);
        await page.waitForLoadState('networkidle');
        await shot();
        if (path.startsWith('/pay/')) {
          await page.getByRole('textbox', { name: 'Amount' }).fill('2500');
          await page.getByRole('checkbox').click();
          // The label contains the formatted amount, so this click waits until the page has taken
          // over the 2500.
          await page.getByRole('button', { name: /^Pay 2,500/ }).click();
          await shot();
        }
      }
      await awa.context.close();
    }
  }),
);
