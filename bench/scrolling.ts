/** Scrolling performance of the chat list with a thousand chats. */
import { chatLine, leaveChat, returnTo } from '../e2e/steps.ts';
import { fling, inPackedWorld, meet, SLOWER } from './app.ts';
import type * as Script from './page.ts';
import { median, type Row } from './rows.ts';

/** Exports of `page.ts`, which runs in the page. */
declare const facilities: typeof Script;

const CHATS = 1000;
/** Each fling passes about a hundred rows that were not rendered before. */
const FLINGS = 3;

export const benchScrolling = () =>
  inPackedWorld(async (world): Promise<Row[]> => {
    const phone = await world.phone();
    const { writer, conv } = await meet(world, phone);
    // Strangers can add a person only to a few groups, so the two need a mutual chat.
    await writer.evaluate((conv) => facilities.writer.write(conv, ['Hello']), conv);
    await leaveChat(phone.page);
    // The app is closed, because no real user joins a thousand groups within seconds while it is open.
    await phone.page.close();
    await writer.evaluate(([conv, count]) => facilities.talk.makeGroups(conv, count, 3), [conv, CHATS - 1] as const);
    await phone.openApp();
    const { page } = phone;
    await chatLine(page, `Group ${CHATS - 1}`).waitFor();
    // Waits for the loading after the start, which would disturb the scrolling.
    await page.waitForLoadState('networkidle');
    await page.waitForTimeout(3000);

    const dropped = async (slower: number) => {
      await phone.slowDown(slower);
      const shares: number[] = [];
      for (let run = 0; run < FLINGS; run++) shares.push(await fling(page, '[aria-label^="Group "]', 'down'));
      return median(shares);
    };
    const name = `frames dropped while scrolling ${CHATS} chats`;
    return [
      { name, value: await dropped(1), unit: '%' },
      { name: `the same on a processor ${SLOWER} times slower`, value: await dropped(SLOWER), unit: '%' },
    ];
  });

const PHOTOS = 5000;

/** Scrolling performance of the photo grid of a chat. */
export const benchPhotos = () =>
  inPackedWorld(async (world): Promise<Row[]> => {
    const phone = await world.phone();
    const { writer, conv } = await meet(world, phone);
    await writer.evaluate(([conv, count]) => facilities.talk.sharePhotos(conv, count), [conv, PHOTOS] as const);
    const { page } = phone;
    await returnTo(page, `/media/${conv}`);
    await page.getByRole('button', { name: 'Photo', exact: true }).first().waitFor();
    await page.waitForTimeout(3000);
    const rows: Row[] = [];
    for (const slower of [1, SLOWER]) {
      await phone.slowDown(slower);
      const shares: number[] = [];
      for (let run = 0; run < FLINGS; run++) shares.push(await fling(page, '[aria-label="Photo"]', 'down'));
      const name = `frames dropped while scrolling ${PHOTOS} photos`;
      rows.push({
        name: slower > 1 ? `the same on a processor ${slower} times slower` : name,
        value: median(shares),
        unit: '%',
      });
    }
    return rows;
  });
