/** Takes the screenshots for the README, with realistic sample chats. */

import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { root } from '../backend/root.ts';
import { startBackend } from '../backend/start.ts';
import { pageScript } from '../tests/pageScript.ts';
import { NO_FAULTS } from './badNetwork.ts';
import { ARRIVED, bubble, leaveChat, openChat, sendPhoto, waitForPhoto } from './steps.ts';
import { inWorld, type World } from './world.ts';
import type * as Script from './writer.ts';

/**
 * These functions exist only inside the browser pages that were opened with the script, so they
 * can be called only within `evaluate`.
 */
declare const facilities: typeof Script;

/**
 * One chat of the screenshots. `ME` takes part in each of them without being listed.
 */
interface Talk {
  /**
   * With a title the chat becomes a group. Without one it is a chat with the first person in
   * `with`.
   */
  title?: string;
  /**
   * Each name gets an account. A name in `by` or `liked` that has no account would fail in `talk`,
   * which looks up that person's page.
   */
  with: string[];
  /** Minutes since the last message. */
  ago: number;
  /**
   * How many of the latest messages count as unread. Without it, none do.
   */
  unread?: number;
  said: { by?: string; text: string; to?: number; liked?: [by: string, emoji: string][] }[];
}

/**
 * `spread` finds the chat of an entry by its index here, so `talk` must return one ID for each
 * entry, in this order.
 */
const TALKS: Talk[] = [
  {
    with: ['Serge Tabi'],
    ago: 3,
    said: [
      { by: 'Serge Tabi', text: 'Did the bus leave on time?' },
      { text: 'Twenty minutes late, as always 😅' },
      { by: 'Serge Tabi', text: 'Call me when you reach Limbe, I will pick you up at the junction' },
      { text: 'Thank you! Should I bring anything from the market?', liked: [['Serge Tabi', '❤️']] },
      { by: 'Serge Tabi', text: 'Only plantains. My mother has fish for ten people', to: 3 },
      { text: 'Then I am bringing ten people' },
    ],
  },
  {
    title: 'Sunday kitchen',
    with: ['Mama Rose', 'Serge Tabi', 'Aïcha', 'Nadia Fon'],
    ago: 9,
    unread: 2,
    said: [
      { by: 'Mama Rose', text: 'Who is coming on Sunday? I must know how much ndolé to cook' },
      { by: 'Aïcha', text: 'Me and the twins 🙋🏾‍♀️' },
      { text: 'I am coming, and I bring the plantains', liked: [['Mama Rose', '👍']] },
      { by: 'Serge Tabi', text: 'I can fetch everybody from Mile 4 at noon' },
      { by: 'Nadia Fon', text: 'Is there room for my drum?', to: 3 },
      { by: 'Serge Tabi', text: 'For the drum yes. For you we will see 😄', liked: [['Aïcha', '😂']] },
      { by: 'Mama Rose', text: 'Nobody stays at home. Bring the drum and bring your appetite' },
    ],
  },
  { with: ['Mama Rose'], ago: 34, unread: 1, said: [{ by: 'Mama Rose', text: 'Did you eat this morning?' }] },
  { with: ['Coach Ebong'], ago: 96, said: [{ by: 'Coach Ebong', text: 'Training is at five today, not at four' }] },
  { with: ['Nadia Fon'], ago: 150, said: [{ text: 'I will send you the notes tonight' }] },
  {
    title: 'Choir of Bonamoussadi',
    with: ['Aïcha', 'Coach Ebong'],
    ago: 1300,
    said: [{ by: 'Aïcha', text: 'The new song is in the group, please listen before Friday' }],
  },
  {
    with: ['Tailor Odile'],
    ago: 1500,
    said: [{ by: 'Tailor Odile', text: 'Your dress is ready. Come and try it on!' }],
  },
  { with: ['Aïcha'], ago: 2900, said: [{ text: 'Happy birthday to the twins 🎉' }] },
];

const ME = 'Grace';

/** Sends all messages of `TALKS`. Returns the chat IDs in the same order. */
async function talk(world: World): Promise<{ me: Page; chats: string[] }> {
  const script = await pageScript('e2e/writer.ts');
  const pages = new Map<string, Page>();
  const ids = new Map<string, string>();
  // The set gives a person who is in several chats, such as Serge Tabi, a single account and page.
  for (const name of new Set([ME, ...TALKS.flatMap((one) => one.with)])) {
    const page = await world.bare(script);
    pages.set(name, page);
    ids.set(name, (await page.evaluate((name) => facilities.signUp(name), name)).id);
  }
  const me = pages.get(ME)!;
  const chats: string[] = [];
  for (const { title, with: people, said } of TALKS) {
    const members = people.map((name) => ids.get(name)!);
    // `ME` opens every chat, even where somebody else writes the first message.
    const chat = await me.evaluate(
      ([title, members]) => (title ? facilities.newGroup(title, members) : facilities.startChat(members[0]!)),
      [title, members] as const,
    );
    chats.push(chat);
    const told: string[] = [];
    for (const { by = ME, text, to, liked = [] } of said) {
      // Messages are sent one at a time, each from its author's own page. A later answer needs the
      // ID of an earlier message, and `spread` derives the new times from the order of sending.
      const [id] = await pages
        .get(by)!
        .evaluate(([chat, text, to]) => facilities.write(chat, [text], to), [
          chat,
          text,
          to ? told[to - 1] : undefined,
        ] as const);
      told.push(id!);
      for (const [who, emoji] of liked) {
        await pages.get(who)!.evaluate(([id, emoji]) => facilities.react(id, emoji), [id!, emoji] as const);
      }
    }
  }
  return { me, chats };
}

/** Changes the times of the messages from the last seconds to the last two days, and marks most of them as read. */
async function spread(data: string, chats: readonly string[]) {
  // Works on the data folder directly. The caller stops the world's own backend before this and
  // restarts it afterwards, so that the two never run on the same folder at once.
  const { db, close } = await startBackend({ data, jobs: false });
  // Turns off triggers, which reject messages with past times.
  await db.system('set session_replication_role = replica');
  // The oldest message moves back 2900 minutes, which is about two days. Nine days put
  // `cleared_at` before all messages.
  await db.system(
    `update public.conversation_members
      set cleared_at = now() - interval '9 days', last_read_at = now(), last_delivered_at = now()`,
  );
  // First everything counts as read, because `seen` becomes the number of counted messages. The
  // loop below then subtracts the unread ones, so it must run after this.
  await db.system(
    `update private.read_points r set read_at = now(), seen = h.counted
      from private.chat_heads h where h.conversation_id = r.conversation_id`,
  );
  // Makes everyone visible, or the screenshots would show phone numbers that may belong to real people.
  await db.system('insert into private.presence (user_id, online) select p.id, true from public.profiles p');
  for (const [i, { ago, unread = 0 }] of TALKS.entries()) {
    // `after` is 0 for the newest message and grows by 1 for each older one, so messages lie two
    // minutes apart. In the first chat, with six messages and an `ago` of 3, the newest becomes 3
    // minutes old and the oldest 3 + 2 × 5 = 13. The order comes from the original times, which
    // the subquery reads before the update changes them.
    await db.system(
      `update public.messages m set created_at = now() - make_interval(mins => $2::int + 2 * x.after::int)
        from (select id, row_number() over (order by created_at desc) - 1 as after from public.messages
          where conversation_id = $1) x where x.id = m.id`,
      [chats[i], ago],
    );
    // Lowers `seen` for everybody in the chat, by 2 in "Sunday kitchen".
    await db.system('update private.read_points set seen = seen - $2 where conversation_id = $1', [chats[i], unread]);
  }
  await close();
}

/** Draws an evening over the bay, so that the README contains nobody's photo. */
async function drawPhoto(page: Page): Promise<Buffer> {
  // The same size as the drawing, so that the screenshot contains all of it and no margin.
  await page.setViewportSize({ width: 900, height: 640 });
  await page.setContent(`<body style="margin:0"><svg width="900" height="640" viewBox="0 0 900 640">
    <defs>
      <linearGradient id="sky" x2="0" y2="1">
        <stop offset="0" stop-color="#3b3f73"/><stop offset=".45" stop-color="#c4627a"/><stop offset="1" stop-color="#ffcf86"/>
      </linearGradient>
      <linearGradient id="sea" x2="0" y2="1"><stop offset="0" stop-color="#e8a06f"/><stop offset="1" stop-color="#2c3560"/></linearGradient>
      <filter id="soft"><feGaussianBlur stdDeviation="14"/></filter>
    </defs>
    <rect width="900" height="400" fill="url(#sky)"/>
    <circle cx="560" cy="335" r="90" fill="#ffe6ad" filter="url(#soft)"/><circle cx="560" cy="335" r="46" fill="#fff3cf"/>
    <path d="M0 380 Q120 250 230 330 T430 365 T640 372 L900 350 V400 H0Z" fill="#4a3a63"/>
    <rect y="392" width="900" height="248" fill="url(#sea)"/>
    <g stroke="#ffe6ad" stroke-linecap="round" stroke-width="5" opacity=".75">
      <path d="M520 415h84M500 440h120M538 466h70M490 495h110M530 530h96M505 570h80"/>
    </g>
    <path d="M180 470q70 42 190 0l-16 30q-76 22-156 0z" fill="#20223f"/><path d="M270 478V420l44 50z" fill="#20223f"/>
    <g fill="none" stroke="#181a33" stroke-linecap="round">
      <path d="M840 640Q800 420 760 250" stroke-width="16"/>
      <path d="M760 250q-90-50-150 20M760 250q-60-90-140-80M760 250q10-100 90-110M760 250q90-40 140 30M760 250q-50 30-70 110M760 250q60 30 60 100" stroke-width="13"/>
    </g></svg>`);
  return page.screenshot({ type: 'jpeg', quality: 88 });
}

// A proxy without faults. It keeps the backend's address stable across restarts.

await inWorld({ network: NO_FAULTS, samples: true }, async (world) => {
  const folder = join(root, 'assets', 'readme');
  mkdirSync(folder, { recursive: true });
  const { me, chats } = await talk(world);
  // The order matters: the messages need a running backend, the change of their times a stopped
  // one, and the app reads the result after the restart.
  await world.stopBackend();
  await spread(world.data, chats);
  await world.restart();

  // A new page in the same browser context shares the storage of the page that signed `ME` up, so
  // the app opens with that account.
  const page = await me.context().newPage();
  const shoot = async (name: string) => {
    await page.waitForLoadState('networkidle');
    // Waits for fade-in animations.
    await page.waitForTimeout(1000);
    await page.screenshot({ path: join(folder, `${name}.jpg`), type: 'jpeg', quality: 85 });
  };
  await page.setViewportSize({ width: 390, height: 800 });
  await page.goto(world.url);
  await shoot('chats');
  await openChat(page, 'Serge Tabi');
  // The drawing gets a page of its own, because `drawPhoto` replaces the content and the size of
  // the page it is given.
  await sendPhoto(page, await drawPhoto(await me.context().newPage()), 'Almost there!');
  await waitForPhoto(page, 'Almost there!');
  // Without this wait, the screenshot could show the photo while it is still being sent.
  await bubble(page, '📷 Photo', ARRIVED).waitFor();
  await shoot('chat');
  await leaveChat(page);
  await page.getByRole('tab', { name: 'Discover' }).click();
  await page.getByRole('button', { name: /^Mama Ngo/ }).click();
  // The shop's name may appear before its products, so the picture waits for one of them.
  await page.getByRole('button', { name: /^Ndolé/ }).waitFor();
  await shoot('shop');
  await page.getByRole('button', { name: 'Back', exact: true }).click();
  await page.getByRole('tab', { name: 'Wallet' }).click();
  await shoot('wallet');
  // Loading the app again after the change of size makes it start in the wide layout.
  await page.setViewportSize({ width: 1280, height: 800 });
  await page.goto(world.url);
  await openChat(page, 'Serge Tabi');
  await shoot('wide');
  await page.setViewportSize({ width: 390, height: 800 });
  await page.goto(world.url);
  await page.emulateMedia({ colorScheme: 'dark' });
  // Reloads so that the app starts with the dark scheme instead of switching to it.
  await page.reload();
  await openChat(page, 'Sunday kitchen');
  await shoot('group-dark');
});
// Ends the process even if something, such as an open connection, would keep it alive. If a step
// above fails, this line isn't reached and the process ends with an error.
process.exit(0);
