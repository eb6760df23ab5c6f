/** Finding a shop among ten thousand, and scrolling through a shop with five hundred products. */
import { startBackend } from '../backend/start.ts';
import type * as Seller from '../e2e/seller.page.ts';
import { inWorld } from '../e2e/world.ts';
import { pageScript } from '../tests/pageScript.ts';
import { fling, SLOWER } from './app.ts';
import { person } from './backend.ts';
import { median, medianTime, type Row } from './rows.ts';

/** Exports of `seller.page.ts`, which runs in the page. */
declare const facilities: typeof Seller;

const SHOPS = 10_000;
const PRODUCTS = 500;
const RUNS = 31;
const FLINGS = 3;

/**
 * Times the shop search on a database of its own, without a browser. The shops are written with
 * SQL, since opening ten thousand through the app would take far too long.
 */
async function directory(): Promise<Row[]> {
  const backend = await startBackend({ jobs: false });
  try {
    const { client } = await person(backend.url, 0);
    // Every hundredth shop sells beignets, which makes 100 matches. Their numbers are divisible by
    // 4, so all of them have the category `food`. All shops are in Douala, and each has five
    // products, 50,000 in total.
    await backend.db.system(`do $$
    declare
      sellers uuid[] := array(select gen_random_uuid() from generate_series(1, ${SHOPS}));
    begin
      insert into auth.users (id, email)
        select sellers[i], private.account_mail((237660000000 + i)::text) from generate_series(1, ${SHOPS}) i;
      insert into public.profiles (id, phone, name, business)
        select sellers[i], private.account_phone(sellers[i]), 'Seller ' || i, jsonb_build_object('on', true, 'listed', true,
          'name', 'Shop ' || i, 'category', (array['food', 'fashion', 'cars', 'beauty'])[1 + i % 4], 'city', 'Douala',
          'description', case when i % 100 = 0 then 'Beignets and beans' else 'All that you need, every day' end)
        from generate_series(1, ${SHOPS}) i;
      insert into public.products (owner, name, price) select id, 'Thing', 500 from unnest(sellers) id, generate_series(1, 5);
    end $$`);
    // Gives the planner current statistics after the bulk insert, so that its plans suit the real
    // table sizes.
    await backend.db.system('vacuum analyze');
    const rows: Row[] = [];
    // The last search can't match: no shop in `cars` sells beignets, and none is in Yaounde. It
    // shows what an empty result costs.
    for (const [name, cat, q] of [
      ['the first page', '', ''],
      ['a search', '', 'beignets douala'],
      ['a search that finds nothing', 'cars', 'beignets yaounde'],
    ]) {
      // An error rejects here instead of being timed as an answer.
      const ask = () => client.rpc('shops_list', { cat, q, lim: 30, off: 0 }).throwOnError();
      rows.push({ name: `${name} of ${SHOPS} shops`, value: await medianTime(RUNS, ask), unit: 'ms' });
    }
    return rows;
  } finally {
    await backend.close();
  }
}

const catalogue = () =>
  inWorld({}, async (world): Promise<Row[]> => {
    const seller = await world.person('Odile');
    const page = await seller.context.newPage();
    // Answers the start page with an empty document, so the app itself doesn't load, while the
    // script still runs under the origin of the world. The route has to exist before `goto`.
    await page.route(`${world.url}/`, (route) => route.fulfill({ contentType: 'text/html', body: '<!doctype html>' }));
    await page.goto(world.url);
    // Added after the navigation, because loading a document discards the globals of the previous
    // one.
    await page.addScriptTag({ content: await pageScript('e2e/seller.page.ts') });
    // The function is serialised and runs in the page, so it can't see the constants of this
    // module. They are passed as arguments.
    await page.evaluate(
      async ([id, count, atOnce]) => {
        const offers = Array.from(
          { length: count },
          (_, i): Seller.Offer => ({
            name: `Dress ${i}`,
            price: 1000 + i,
            attrs: { gender: i % 2 ? 'women' : 'men' },
            pictures: [['👗', '#ffd9c9', '#b2432a']],
          }),
        );
        // With 500 products and 10 calls, each call gets 50: call 3 takes the products 150 to 199.
        const part = count / atOnce;
        const profile = { name: 'Odile', category: 'fashion' } as const;
        // The calls run side by side for the same seller and profile, each with its own slice of
        // the products.
        await Promise.all(
          Array.from({ length: atOnce }, (_, i) =>
            facilities.openShop(id, profile, offers.slice(i * part, (i + 1) * part)),
          ),
        );
      },
      [seller.id, PRODUCTS, 10] as const,
    );

    const buyer = await world.person('Ali');
    // Counts the requests for signed picture addresses that the buyer has made up to the moment of
    // the call.
    const pictures = () => buyer.traffic.filter((line) => /> GET object\/sign\/avatars/.test(line)).length;
    await buyer.page.goto(`${world.url}/s/${seller.id}`);
    await buyer.page
      .getByRole('button', { name: /^Dress / })
      .first()
      .waitFor();
    // Lets the loading after the start settle, so that it neither disturbs the flings nor is
    // missing from the count.
    await buyer.page.waitForLoadState('networkidle');
    await buyer.page.waitForTimeout(2000);
    // The count is taken before the first fling, so it shows how many pictures load without
    // scrolling.
    const rows: Row[] = [{ name: `pictures loaded of ${PRODUCTS} products`, value: pictures(), unit: '' }];
    // The normal speed comes first, and the same page is then used again with the slower
    // processor.
    for (const slower of [1, SLOWER]) {
      await buyer.slowDown(slower);
      const shares: number[] = [];
      for (let run = 0; run < FLINGS; run++) shares.push(await fling(buyer.page, 'button img', 'down'));
      const name = `frames dropped while scrolling them${slower > 1 ? `, on a processor ${slower} times slower` : ''}`;
      // The median of three flings keeps one unusual run from deciding the result.
      rows.push({ name, value: median(shares), unit: '%' });
    }
    return rows;
  });

/**
 * The second part starts only after the first has closed its backend, so the two don't disturb
 * each other.
 */
export const benchShops = async (): Promise<Row[]> => [...(await directory()), ...(await catalogue())];
