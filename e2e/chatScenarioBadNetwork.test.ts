import assert from 'node:assert/strict';
import { test } from 'node:test';
import { chatScenario } from './chatScenario.ts';
import { bubble, chatLine, findByNumber, openChat, sendPhoto, signUp, waitForPhoto } from './steps.ts';
import { inWorld } from './world.ts';

const BAD = { delay: 400, losesOneOf: 10, breaksEvery: 20_000 };

test('three people chat on a bad network with a backend that crashes twice', { timeout: 600_000 }, () =>
  inWorld({ network: BAD }, async (world) => {
    let restarts = 0;
    await chatScenario(world, async () => {
      restarts += 1;
      await world.restart();
    });
    assert.equal(restarts, 2);
    assert.ok(world.lost() > 20, `Only ${world.lost()} requests were lost`);
  }),
);

/** Milliseconds between "Send" and leaving the page. At even indexes the page is closed, at odd ones reloaded. */
const LEFT_AFTER = [0, 0, 30, 120, 400, 1500];

test(
  'a sent message arrives exactly once, however soon the page is closed and even if the backend crashes',
  { timeout: 600_000 },
  () =>
    inWorld({ network: BAD }, async (world) => {
      const [awa, bih] = await Promise.all([world.phone(), world.phone()]);
      const [, number] = await Promise.all([signUp(awa.page, 'Awa'), signUp(bih.page, 'Bih')]);
      await findByNumber(awa.page, number, 'Bih');
      // A second tab takes over the unsent messages of closed tabs.
      const second = await awa.context.newPage();
      await second.goto(world.url);
      await chatLine(second, 'Bih').waitFor();
      const photo = await bih.page.screenshot({ type: 'jpeg', clip: { x: 0, y: 0, width: 300, height: 60 } });

      const leave = async (i: number) => {
        await awa.page.waitForTimeout(LEFT_AFTER[i]!);
        if (i % 2) await awa.page.reload();
        else {
          await awa.page.close();
          await awa.openApp();
          await openChat(awa.page, 'Bih');
        }
      };
      const texts: string[] = [];
      const captions: string[] = [];
      for (const i of LEFT_AFTER.keys()) {
        texts.push(`Text ${i}`);
        await awa.page.getByRole('textbox', { name: 'Message', exact: true }).fill(texts.at(-1)!);
        await awa.page.getByRole('button', { name: 'Send', exact: true }).click();
        await leave(i);
        if (i === 2) await world.restart();
        captions.push(`Photo ${i}`);
        await sendPhoto(awa.page, photo, captions.at(-1)!);
        // The photo counts as sent once its preview has closed.
        await awa.page.getByRole('textbox', { name: 'Add a caption…' }).waitFor({ state: 'detached' });
        await leave(i);
      }

      const all = texts.length + captions.length;
      await chatLine(bih.page, 'Awa').getByText(String(all), { exact: true }).waitFor();
      await openChat(bih.page, 'Awa');
      for (const { page } of [awa, bih]) {
        for (const text of texts) await bubble(page, text).waitFor();
        for (const caption of captions) await waitForPhoto(page, caption);
        assert.equal(await page.getByRole('group').count(), all);
      }
      await bih.page.getByRole('button', { name: 'Back', exact: true }).click();
      await chatLine(bih.page, 'Awa').waitFor();
      assert.equal(await chatLine(bih.page, 'Awa').getAttribute('aria-description'), null);
      assert.deepEqual([awa.alerts, bih.alerts, awa.errors, bih.errors], [[], [], [], []]);
    }),
);
