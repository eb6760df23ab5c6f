/*
 * Signs up two users through scripts injected into blank pages, then lets the second one open
 * shops with 500 offers in total. Ali's context keeps its profile in a folder on disk, so what his
 * page stores outlasts the run, while Odile's context is temporary. Both ids are written to a JSON
 * file at the end.
 */
import { test } from 'node:test';
import { writeFileSync } from 'node:fs';
import { chromium } from 'playwright-core';
import { pageScript } from '../tests/pageScript.ts';

declare const facilities: any;
const url = 'http://127.0.0.1:8777';
test('seed', { timeout: 900_000 }, async () => {
  const browser = await chromium.launchPersistentContext('/tmp/shops/profile', { executablePath: '/usr/bin/chromium', args: ['--no-sandbox'] });
  const other = await chromium.launch({ executablePath: '/usr/bin/chromium', args: ['--no-sandbox'] });
  const people: any[] = [];
  for (const [context, name, number] of [[browser, 'Ali', '650000001'], [await other.newContext(), 'Odile', '650000002']] as any) {
    const page = await context.newPage();
    // An empty document replaces the app's start page, so the injected scripts run under the app's
    // origin without the app itself.
    await page.route(`${url}/`, (route: any) => route.fulfill({ contentType: 'text/html', body: '<!doctype html>' }));
    await page.goto(`${url}/`);
    await page.addScriptTag({ content: await pageScript('e2e/signUp.page.ts') });
    const id = await page.evaluate(([n, name]: any) => facilities.signUp(`+237${n}`, '123456', name), [number, name]);
    people.push({ id, page });
  }
  const [, odile] = people;
  // Clears the globals of the sign-up script. The route still answers, so the page is blank again.
  await odile.page.reload();
  await odile.page.addScriptTag({ content: await pageScript('e2e/seller.page.ts') });
  const pics = [['👗', '#ffd9c9', '#b2432a'], ['👡', '#f2dfcc', '#8a5a34'], ['👔', '#d9ece4', '#1f4a3c'], ['👜', '#f7d6e0', '#9c2f5b'], ['👒', '#fff0c9', '#d3a036'], ['👠', '#e5dcff', '#5b3fa0']];
  await odile.page.evaluate(async ([id, pics]: any) => {
    // Offer 7, for example, costs 1007, is for women, has no description and uses the second
    // picture.
    const offers = Array.from({ length: 500 }, (_, i) => ({ name: `Dress ${i}`, price: 1000 + i, description: i % 3 ? '' : 'Sewn in our shop, with pockets.', attrs: { gender: i % 2 ? 'women' : 'men' }, pictures: [pics[i % pics.length]] }));
    // Ten parallel calls take 50 offers each: the last one gets 450 to 499.
    await Promise.all(Array.from({ length: 10 }, (_, i) => facilities.openShop(id, { name: 'Odile Couture', category: 'fashion', city: 'Douala' }, offers.slice(i * 50, (i + 1) * 50))));
  }, [odile.id, pics]);
  writeFileSync('/tmp/shops/ids.json', JSON.stringify({ odile: odile.id, ali: people[0].id }));
  await browser.close();
  await other.close();
});
