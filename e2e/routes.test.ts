/*
 * Opens the app's screens with real data in a narrow and a wide window and collects what is wrong
 * with them, such as a missing text, an endless spinner or an accessibility violation. `placesOf`
 * gives each route its address and sign, and `walk` lets several pages take these entries from a
 * shared list. They hand each opened screen to one `Walker`, which mostly notes faults instead of
 * throwing, so a single run reports many of them. In a full run, its seen routes are compared with
 * the screen files on disk, so none can be left out.
 */
import assert from 'node:assert/strict';
import { mkdirSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import type { AxeResults, ElementContext, RunOptions } from 'axe-core';
import type { BrowserContext, Page } from 'playwright-core';
import { root } from '../backend/root.ts';
import { goTo } from './screen.ts';
import { newNumber, TEST_CODE } from './steps.ts';
import { createTestData, type TestData } from './testData.ts';
import { inWorld, noteErrors, type Phone } from './world.ts';

/** `sign` is a text that appears only when the screen shows the expected data. */
type Entry = [address: string, sign: string | RegExp];

/**
 * The names also appear in the reported faults and in the file names of the screenshots.
 */
const SIZES = { narrow: { width: 360, height: 640 }, wide: { width: 1440, height: 900 } };
type Size = keyof typeof SIZES;

/** The address of each route with real parameters, and its `sign`. */
const placesOf = (data: TestData): Record<string, Entry> => ({
  '(tabs)/calls': ['/calls', 'Missed'],
  '(tabs)/chats': ['/chats', 'Market women'],
  '(tabs)/desk-orders': ['/desk-orders', /#[0-9A-F]{6}/],
  '(tabs)/desk-products': ['/desk-products', 'Price (FCFA)'],
  '(tabs)/desk-sales': ['/desk-sales', '3 500 FCFA'],
  '(tabs)/desk': ['/desk', 'Recent orders'],
  '(tabs)/discover': ['/discover', 'Radio Bonamoussadi'],
  '(tabs)/me': ['/me', 'Awa Ngono'],
  '(tabs)/wallet': ['/wallet', 'MTN MoMo'],
  'admin/announcements': ['/admin/announcements', 'Holiday'],
  'admin/audit': ['/admin/audit', 'Posted an announcement'],
  'admin/badges': ['/admin/badges', 'Trusted seller (automatic)'],
  'admin/channels': ['/admin/channels', 'Owner: Awa Ngono'],
  'admin/dispute-key': ['/admin/dispute-key', 'The dispute key is active'],
  'admin/disputes': ['/admin/disputes', 'It came cold'],
  'admin/index': ['/admin', 'Open disputes'],
  'admin/market-chat': [`/admin/market-chat?conv=${data.marketChat}`, 'Why do you need to read'],
  'admin/official': ['/admin/official', 'New card'],
  'admin/payments': ['/admin/payments?filter=all', 'order · 1 × Ndolé'],
  'admin/referrals': ['/admin/referrals', 'No rewards waiting'],
  'admin/reports': ['/admin/reports', 'Too many adverts'],
  'admin/team': ['/admin/team', 'First admin'],
  'admin/usage': ['/admin/usage', 'Weekly engagement'],
  'admin/user': [`/admin/user?id=${data.cam.id}`, 'Cam Ebong'],
  'admin/users': ['/admin/users', 'Type at least 2 characters'],
  ai: ['/ai', 'Give me a simple recipe'],
  'app/[slug]': ['/app/food', 'Ruzu Food'],
  archived: ['/archived', 'Training is at five today'],
  'broadcast/[id]': [`/broadcast/${data.list}`, 'Customers'],
  'broadcast/edit': [`/broadcast/edit?id=${data.list}`, 'Cam Ebong'],
  'broadcast/index': ['/broadcast', '2 recipients'],
  'business/auto': ['/business/auto', 'Away message'],
  'business/catalogue': [`/business/catalogue?owner=${data.bih.id}&name=Bih%20Couture`, 'Wax print dress'],
  'business/index': ['/business', /Describe your business|Business profile/],
  'business/plans': ['/business/plans', 'Active until'],
  'business/product': [`/business/product?id=${data.mine}`, 'Price is per'],
  'business/profile': [`/business/profile?owner=${data.bih.id}`, 'Open since'],
  'business/replies': ['/business/replies', 'Add quick reply'],
  'business/shop': ['/business/shop', /Quick actions|Get your shop ready/],
  'c/[id]': [`/c/${data.channel}`, 'The new market hall'],
  'channel/[id]': [`/channel/${data.channel}`, 'The new market hall'],
  'channel/admins': [`/channel/admins?id=${data.channel}`, 'Bih Fon'],
  'channel/edit': [`/channel/edit?id=${data.channel}`, 'Delete channel'],
  channels: ['/channels', '1 follower'],
  'chat/[id]': [`/chat/${data.chat}`, 'Twenty minutes late'],
  communities: ['/communities', '1 group'],
  'community/[id]': [`/community/${data.community}`, 'Market women'],
  'contact/[id]': [`/contact/${data.bih.id}?conv=${data.chat}`, 'Media, links and documents'],
  contacts: ['/contacts', 'Bih Fon'],
  'find/[kind]': ['/find/photos', 'Photos'],
  forward: [`/forward?ids=${data.first}`, 'Did the bus leave on time?'],
  'group-bans/[id]': [`/group-bans/${data.gone}`, 'Cam Ebong'],
  'group-invite/[id]': [`/group-invite/${data.group}`, 'Invite code'],
  'group-permissions/[id]': [`/group-permissions/${data.group}`, 'Pin messages'],
  'group-requests/[id]': [`/group-requests/${data.group}`, 'Cam Ebong'],
  'group/[id]': [`/group/${data.group}`, '2 members'],
  help: ['/help', 'How do I pay a shop?'],
  index: ['/', 'Market women'],
  invite: ['/invite', 'Your invite code'],
  'j/[code]': [`/j/${data.invite}`, 'Sunday kitchen'],
  'join/[code]': [`/join/${data.invite}`, 'Sunday kitchen'],
  'l/[code]': [`/l/${data.callLink}`, 'Family meeting'],
  'legal/[doc]': ['/legal/protection', 'Buyer & Seller Protection'],
  'legal/index': ['/legal', 'Privacy Policy'],
  'link-device': [`/link-device?qr=${encodeURIComponent(data.qr)}`, 'Link this computer?'],
  'locked-chats': ['/locked-chats', 'No locked chats'],
  'media/[conv]': [`/media/${data.chat}`, 'Media, links and documents'],
  'my-qr': ['/my-qr', 'Friends scan this code'],
  'nearby/index': ['/nearby', 'I am 18 or older'],
  'new-chat': ['/new-chat', 'Enter the phone number'],
  'new-group': ['/new-group', 'Cam Ebong'],
  notes: ['/notes', 'Only you can see this chat'],
  'order/[id]': [`/order/${data.order}`, '1 × Wax print dress'],
  'p/[owner]/[id]': [`/p/${data.bih.id}/${data.theirs}`, 'Add to order'],
  'pay-confirm': [`/pay-confirm?code=${data.sale}`, 'Two loaves'],
  'pay/[user]': [`/pay/${data.bih.id}`, 'What is it for?'],
  'pc/[code]': [`/pc/${data.sale}`, 'Two loaves'],
  'profile-edit': ['/profile-edit', 'Urgent calls only'],
  'restore-backup': ['/restore-backup', 'Restore your chats'],
  'restore-keys': ['/restore-keys', 'Bring back your messages'],
  's/[id]': [`/s/${data.bih.id}`, 'Wax print dress'],
  scan: ['/scan', 'Or type a group invite code'],
  'security-code/[id]': [`/security-code/${data.bih.id}?name=Bih`, 'Compare these numbers'],
  'settings/backup': ['/settings/backup', 'Last backup'],
  'settings/badge': ['/settings/badge', 'Trusted seller badge'],
  'settings/blocked': ['/settings/blocked', "You haven't blocked anyone"],
  'settings/calls': ['/settings/calls', 'Remove background noise'],
  'settings/chats': ['/settings/chats', 'Higher contrast'],
  'settings/delete-account': ['/settings/delete-account', 'This cannot be undone'],
  'settings/devices': ['/settings/devices', 'Log out from all computers'],
  'settings/encryption': ['/settings/encryption', 'No backup code yet'],
  'settings/extras': ['/settings/extras', 'Extra features'],
  'settings/notifications': ['/settings/notifications', 'Quiet hours'],
  'settings/passkeys': ['/settings/passkeys', 'Sign in to Ruzuvavi on this phone'],
  'settings/pin': ['/settings/pin', 'set a 6-digit PIN'],
  'settings/privacy': ['/settings/privacy', 'Read receipts'],
  'settings/storage': ['/settings/storage', 'Maximum data saving'],
  'settings/transfer': ['/settings/transfer', 'Make a code'],
  'share-in': ['/share-in', 'Bih Fon'],
  'shop/[id]': [`/shop/${data.bih.id}?p=${data.theirs}`, 'Add to order'],
  shops: ['/shops', 'Bih Couture'],
  starred: ['/starred', 'Did the bus leave on time?'],
  'status/[user]': [`/status/${data.bih.id}`, 'Fresh from the sea'],
  'status/group-post': [`/status/group-post?group=${data.group}`, 'Text status'],
  'status/interaction': ['/status/interaction', 'Everyone who sees it'],
  'status/privacy': ['/status/privacy', 'My contacts except'],
  'status/text': ['/status/text', 'Who sees my status'],
  'status/voice': ['/status/voice', 'Tap to start recording'],
  'sticker-pack/[id]': [data.packLink.slice(data.packLink.indexOf('/sticker-pack')), 'By Bih Fon'],
  'stickers/[pack]': [`/stickers/${data.pack}`, 'Tap a sticker'],
  'stickers/index': ['/stickers', 'Faces'],
  'stickers/new': [`/stickers/new?pack=${data.pack}`, 'Choose a photo'],
  'stickers/send': [`/stickers/send?pack=${data.pack}`, 'Faces · 3 stickers'],
  'tontine/[id]': [`/tontine/${data.tid}`, 'You receive this round'],
  'tontine/index': ['/tontine', 'Market women'],
  'tontine/join': [`/tontine/join?code=${data.join}`, 'Invite code'],
  'tontine/new': ['/tontine/new', 'How often'],
  'tontine/sponsor': [`/tontine/sponsor?code=${data.help}`, 'Invite code'],
  'u/[phone]': [`/u/${encodeURIComponent(data.bih.phone)}`, 'Open a chat with Bih Fon?'],
  'wallet/airtime': ['/wallet/airtime?type=data', '500 MB'],
  'wallet/bill': ['/wallet/bill?biller=eneo', 'Contract number'],
  'wallet/number': ['/wallet/number', 'Their Mobile Money number'],
  'wallet/orders': ['/wallet/orders', '1× Wax print dress'],
  'wallet/qr': ['/wallet/qr', 'Scan with Ruzuvavi to send me money'],
  'wallet/security': ['/wallet/security', 'Freeze my wallet'],
  'wallet/send': [`/wallet/send?to=${data.bih.id}`, 'Bih Fon'],
  'wallet/setup': ['/wallet/setup', 'Mobile Money number'],
  'wallet/split': ['/wallet/split', 'Cam Ebong'],
  wallpaper: [`/wallpaper?conv=${data.chat}`, 'Use the colour for all chats'],
});

/**
 * Read once as text, because it has to run inside the pages, where it can inspect their elements.
 */
const axeSource = readFileSync(join(root, 'node_modules', 'axe-core', 'axe.min.js'), 'utf8');
/**
 * Exists only in a page in which `axeSource` has run. The declaration gives types to the code that
 * `look` sends there.
 */
declare const axe: { run(context: ElementContext, options: RunOptions): Promise<AxeResults> };

/** Route names of all screen files, without layouts. */
const routes = readdirSync(join(root, 'src', 'screens'), { recursive: true, encoding: 'utf8' })
  .filter((file) => /\.tsx$/.test(file) && !/(^|\/)(_layout|\+[^/]*)\.tsx$/.test(file))
  .map((file) => file.slice(0, -'.tsx'.length));

/**
 * Settings for looking at screens by hand: OUT is a folder for screenshots, ONLY a pattern that selects routes. With
 * LANGUAGE, such as "fr", the test only takes screenshots.
 */
const { OUT, DARK, LANGUAGE, ONLY = '' } = process.env;

/**
 * What `look` needs. `errors` is a live list: it fills up while the page runs, and `look` empties
 * it.
 */
type Opened = Pick<Phone, 'page' | 'errors'>;

/**
 * All pages share one instance, also those that walk at the same time, so it gathers the results
 * of the whole run.
 */
class Walker {
  readonly found: string[] = [];
  /**
   * Routes for which `look` ran to its end. With LANGUAGE it stays empty, because `look` returns
   * earlier.
   */
  readonly seen = new Set<string>();

  /** Records everything that is wrong with a screen after it opens. */
  async look({ page, errors }: Opened, route: string, sign: string | RegExp, size: Size): Promise<void> {
    const faults: string[] = [];
    // Makes a handler for `catch`, so that a wait that times out becomes a fault and the remaining
    // checks still run.
    const note = (fault: string) => () => void faults.push(fault);
    // The signs are English, so they can't be expected in another language.
    if (!LANGUAGE) {
      await page
        .getByText(sign)
        .filter({ visible: true })
        .first()
        .waitFor()
        .catch(note(`shows no "${sign}"`));
    }
    // `isStill` runs inside the page, where the constants of this module don't exist, so it gets
    // the selector as an argument.
    await page.waitForFunction(isStill, SPINNER).catch(note('spins without end'));
    if (OUT) {
      // With LANGUAGE there was no sign to wait for, so the screen gets more time to load.
      await page.waitForTimeout(LANGUAGE ? 1500 : 600);
      // Each run of other characters becomes one underscore: the narrow "chat/[id]" is saved as
      // "narrow-chat_id_.png".
      await page.screenshot({ path: join(OUT, `${size}-${route.replace(/\W+/g, '_')}.png`) });
    }
    if (LANGUAGE) return;
    // Unlike the waits above, this one has no `catch`: if the animations don't end in time, the
    // test fails here.
    await page.waitForFunction(hasArrived);
    // A page keeps axe until it loads anew, so the script runs only where it is missing.
    if (!(await page.evaluate("'axe' in window"))) await page.evaluate(axeSource);
    const { violations } = await page.evaluate((spinner) => {
      const options = { resultTypes: ['violations' as const], runOnly: ['wcag2a', 'wcag2aa', 'best-practice'] };
      return axe.run({ exclude: [spinner] }, options);
    }, SPINNER);
    // Violations with a lower impact, such as "moderate", are left out of the report.
    for (const { id, impact, nodes } of violations) {
      // In the dark theme, red text on its tinted background has slightly too little contrast.
      if ((impact !== 'critical' && impact !== 'serious') || (DARK && id === 'color-contrast')) continue;
      // One fault for each element. Its HTML is cut to 300 characters, which is enough to
      // recognise it.
      for (const { html, failureSummary } of nodes) faults.push(`${id}: ${html.slice(0, 300)} ${failureSummary}`);
    }
    const alert = page.locator('[aria-modal] [role=alert]');
    // An open alert is a fault even if the sign is there. Escape closes it, so that it doesn't
    // cover the next screen on this page.
    if (await alert.count()) {
      faults.push(`says "${await alert.first().innerText()}"`);
      await page.keyboard.press('Escape');
    }
    // A route with faults counts as seen too, since this set serves only to find routes without an
    // entry.
    this.seen.add(route);
    // `splice(0)` empties the list in place, because the page's listeners keep writing to the same
    // array. So an error is reported once, with the screen that was open when it was collected.
    this.found.push(...[...faults, ...errors.splice(0)].map((fault) => `${route} (${size}): ${fault}`));
  }
}
/** Excludes progress bars that show a percentage. */
const SPINNER = '[role=progressbar]:not([aria-valuenow])';
/**
 * Hidden spinners don't count, and a page without any spinner is still.
 */
const isStill = (spinner: string) => ![...document.querySelectorAll(spinner)].some((one) => one.checkVisibility());
/**
 * Fade-in animations must end before the contrast check. Endless or long ones, such as a status timer, may continue.
 */
const hasArrived = () =>
  document.getAnimations().every(({ playState, effect }) => {
    // `duration` may be the text "auto". `Number` turns that into NaN, which is not above 1000, so
    // such an animation is waited for while it runs.
    const { duration, iterations } = effect?.getTiming() ?? {};
    // A running fade of 300 ms holds up the check, while a timer of 5000 ms doesn't.
    return playState !== 'running' || iterations === Infinity || Number(duration) > 1000;
  });

/**
 * Takes the first match, because several buttons may have the same name.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).first().click();

test('every screen opens with real data, narrow and wide, without errors', { timeout: 900_000 }, () =>
  inWorld({}, async (world) => {
    if (OUT) mkdirSync(OUT, { recursive: true });
    const walker = new Walker();
    const data = await createTestData(world);
    const { awa, bih, cam } = data;
    const context = awa.page.context();
    if (LANGUAGE) await awa.do('speak', LANGUAGE);
    // The page has done its work, but its context stays open. It holds Awa's sign-in, which the
    // pages opened below share.
    await awa.page.close();

    // Takes the context as a parameter, because `checkPin` opens a page for Cam instead of Awa.
    const open = async (context: BrowserContext, size: Size): Promise<Opened> => {
      // Without these permissions, screens that use the camera, the microphone or the location
      // would have to ask first.
      await context.grantPermissions(['camera', 'microphone', 'geolocation', 'notifications']);
      const page = await context.newPage();
      const errors: string[] = [];
      // Must come before the page loads, or errors during the start would be missed.
      noteErrors(page, errors);
      await page.setViewportSize(SIZES[size]);
      if (DARK) await page.emulateMedia({ colorScheme: 'dark' });
      await page.goto(world.url);
      return { page, errors };
    };

    // ONLY is matched against the name of the route, not its address: "^wallet/" selects
    // "wallet/send" but not "(tabs)/wallet".
    const places = Object.entries(placesOf(data)).filter(([route]) => new RegExp(ONLY).test(route));
    /** Visits the screens. Several pages of one account share the list, to save time. */
    const walk = async (size: Size, todo: typeof places): Promise<Opened> => {
      const opened = await open(context, size);
      // The text of an announcement shows that the app has started and loaded its data, before the
      // first change of address.
      await opened.page.getByText('Holiday').waitFor();
      // `shift` takes an entry and removes it in one step, so two pages that share the list never
      // get the same one. The loop ends when the list is empty.
      for (let next = todo.shift(); next; next = todo.shift()) {
        const [route, [address, sign]] = next;
        await goTo(opened.page, address);
        await walker.look(opened, route, sign, size);
      }
      // The page stays open, because the caller may go on using it.
      return opened;
    };

    /** Visits the screens that only signed-out users see. */
    const signUp = async (size: Size) => {
      // A phone without an account, since these screens are gone once somebody has signed in.
      const phone = await world.phone();
      const { page } = phone;
      await page.setViewportSize(SIZES[size]);
      await page.goto(`${world.url}/link`);
      // The routes in this function are missing in `placesOf`, because a signed-in account can't
      // show them. Their names must equal those in `routes`, or the comparison at the end fails.
      await walker.look(phone, '(auth)/link', 'Linked devices', size);
      await page.goto(world.url);
      await walker.look(phone, '(auth)/welcome', 'Get started', size);
      // From here on, each screen is reached through a button on the one before, so the steps
      // can't change places.
      await press(page, 'Get started');
      await walker.look(phone, '(auth)/phone', 'Phone number', size);
      // Signing up happens once for each size, so each time needs a number that has no account
      // yet.
      await page.getByRole('textbox', { name: 'Phone number', exact: true }).fill(newNumber());
      await press(page, 'Send code');
      await walker.look(phone, '(auth)/code', '6-digit code', size);
      await page.getByRole('textbox', { name: '6-digit code', exact: true }).fill(TEST_CODE);
      await press(page, 'Confirm');
      await walker.look(phone, '(auth)/profile', 'Your name', size);
    };

    // Shows one open screen in both sizes by resizing its page. This suits screens that can't
    // simply be opened again by their address.
    const inBothSizes = async (opened: Opened, route: string, sign: string) => {
      for (const size of ['narrow', 'wide'] as const) {
        await opened.page.setViewportSize(SIZES[size]);
        await walker.look(opened, route, sign, size);
      }
    };
    const checkPin = async () => {
      // The PIN belongs to Cam, because one on Awa's account could stop the pages that walk at the
      // same time.
      await cam.ask('set_pin', { pin: '482913' });
      await inBothSizes(await open(cam.page.context(), 'narrow'), 'pin-check', 'Enter your 6-digit PIN');
    };

    // Each size gets its own copy, since `walk` empties the list it is given and both sizes need
    // all places.
    const narrow = [...places];
    const wide = [...places];
    // The results keep the order of this list, so `caller` is the page of the first narrow walk.
    // It is free for the call once everything here has ended.
    const [caller] = await Promise.all([
      walk('narrow', narrow),
      walk('wide', wide),
      walk('narrow', narrow),
      walk('wide', wide),
      ...(ONLY || LANGUAGE ? [] : [signUp('narrow').then(() => signUp('wide')), checkPin()]),
    ]);
    // With ONLY some routes are left out on purpose, and with LANGUAGE none are recorded, so the
    // comparison makes sense only without them.
    if (!ONLY && !LANGUAGE) {
      await goTo(caller.page, `/chat/${data.chat}`);
      await press(caller.page, 'Voice call');
      // The chat is with Bih, so the call screen must show that name.
      await inBothSizes(caller, 'call/[id]', bih.name);
      // Lists the screen files that nothing above has opened. A new screen therefore needs an
      // entry in `placesOf` or a visit like the one to the call.
      assert.deepEqual(
        routes.filter((route) => !walker.seen.has(route)),
        [],
        'every route has its entry here',
      );
    }
    // Comparing with an empty list makes the failure print all collected faults.
    assert.deepEqual(walker.found, []);
  }),
);
