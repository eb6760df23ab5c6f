/** How smoothly the chats tab scrolls for somebody who is in a thousand chats. */
import { chatLine, leaveChat } from '../e2e/steps.ts';
import { fling, inPackedWorld, meet, SLOWER } from './app.ts';
import type * as Script from './page.ts';
import { median, type Row } from './rows.ts';

/** What the script gives to its page. */
declare const facilities: typeof Script;

const CHATS = 1000;
/** Each passes about a hundred rows that were never drawn. */
const FLINGS = 3;

export const benchScrolling = () =>
  inPackedWorld(async (world): Promise<Row[]> => {
    const phone = await world.phone();
    const { writer, conv } = await meet(world, phone);
    // Strangers can put somebody into a few groups only.
    await writer.evaluate((conv) => facilities.writer.write(conv, ['Hello']), conv);
    await leaveChat(phone.page);
    // Nobody is put into a thousand groups within seconds while the app is open.
    await phone.page.close();
    await writer.evaluate(([conv, count]) => facilities.talk.makeGroups(conv, count, 3), [conv, CHATS - 1] as const);
    await phone.openApp();
    const { page } = phone;
    await chatLine(page, `Group ${CHATS - 1}`).waitFor();
    // What the app loads after its start is no part of the scrolling.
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
