/** Three people chat and use all main features in one scenario. */
import assert from 'node:assert/strict';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { startBackend } from '../backend/start.ts';
import {
  ARRIVED,
  bubble,
  chatLine,
  expectMessages,
  findByNumber,
  leaveChat,
  newGroup,
  openChat,
  react,
  reply,
  returnTo,
  send,
  sendPhoto,
  signOut,
  signUp,
  waitForPhoto,
  waitForReaction,
  watchMessages,
} from './steps.ts';
import type { World } from './world.ts';

type Talk = [by: string, text: string][];

/** The messages as the app shows them to `reader`. Chats of two people show no names. */
const seenBy = (reader: string, talk: Talk, names: boolean): string[] =>
  talk.map(([by, text]) => (by === reader ? `You: ${text}` : names ? `${by}: ${text}` : text));

/** `disturb` is called at the moments when a network or backend fault does the most harm. */
export async function chatScenario(world: World, disturb = async () => {}): Promise<void> {
  const [awa, bih, cyr] = await Promise.all([world.phone(), world.phone(), world.phone()]);
  const [, bihNumber, cyrNumber] = await Promise.all([
    signUp(awa.page, 'Awa'),
    signUp(bih.page, 'Bih'),
    signUp(cyr.page, 'Cyr'),
  ]);

  // Awa and Bih chat.
  await findByNumber(awa.page, bihNumber, 'Bih');
  await send(awa.page, 'Are we cooking tonight?');
  await openChat(bih.page, 'Awa');
  await reply(bih.page, 'Are we cooking tonight?', 'Yes, ndole at my place');
  await react(awa.page, 'Yes, ndole at my place', '😂');
  await waitForReaction(bih.page, 'Yes, ndole at my place', '😂');
  const photo = await bih.page.screenshot({ type: 'jpeg' });
  await sendPhoto(bih.page, photo, 'The plantains are ready');
  await waitForPhoto(awa.page, 'The plantains are ready');
  const two: Talk = [
    ['Awa', 'Are we cooking tonight?'],
    ['Bih', 'Yes, ndole at my place'],
    ['Bih', '📷 Photo'],
  ];
  await expectMessages(awa.page, seenBy('Awa', two, false));
  await expectMessages(bih.page, seenBy('Bih', two, false));
  await leaveChat(awa.page);

  // All three chat in a group.
  await findByNumber(awa.page, cyrNumber, 'Cyr');
  await send(awa.page, 'Join us, Cyr');
  await leaveChat(awa.page);
  await newGroup(awa.page, 'Kitchen', ['Bih', 'Cyr']);
  const disturbed = disturb();
  await send(awa.page, 'Who brings the drinks?');
  await disturbed;
  await openChat(cyr.page, 'Kitchen');
  await bubble(cyr.page, 'Who brings the drinks?').waitFor();
  await send(cyr.page, 'I bring ginger juice');
  await bubble(awa.page, 'I bring ginger juice').waitFor();
  await leaveChat(bih.page);
  await openChat(bih.page, 'Kitchen');
  await bubble(bih.page, 'I bring ginger juice').waitFor();
  await send(bih.page, 'And I bring glasses');
  const three: Talk = [
    ['Awa', 'Who brings the drinks?'],
    ['Cyr', 'I bring ginger juice'],
    ['Bih', 'And I bring glasses'],
  ];
  await expectMessages(awa.page, seenBy('Awa', three, true));
  await expectMessages(bih.page, seenBy('Bih', three, true));
  await expectMessages(cyr.page, seenBy('Cyr', three, true));

  // Awa goes offline, keeps writing, and closes the app before she is back online.
  await leaveChat(awa.page);
  await leaveChat(bih.page);
  await openChat(bih.page, 'Awa');
  await send(bih.page, 'Bring some salt');
  await chatLine(awa.page, 'Bih').getByText('Bring some salt').waitFor();
  await openChat(awa.page, 'Bih');
  await bubble(awa.page, 'Bring some salt').waitFor();
  await awa.context.setOffline(true);
  await react(awa.page, 'Bring some salt', '👍');
  const written = [
    'I am in a tunnel',
    'No network here',
    'The salt is in my bag',
    'And some pepper',
    'See you at eight',
  ];
  for (const text of written) await send(awa.page, text);
  await leaveChat(awa.page);
  await openChat(awa.page, 'Kitchen');
  await expectMessages(awa.page, seenBy('Awa', three, true));
  await send(bih.page, 'Where are you?');
  await disturb();
  // Messages are ordered by arrival. The bad network may delay this one, and a page is sometimes back online for its
  // last milliseconds, most often if it is closed directly.
  await bubble(bih.page, 'Where are you?', ARRIVED).waitFor();
  await awa.page.goto('about:blank');
  await awa.page.close();
  await awa.context.setOffline(false);
  await awa.openApp();
  await openChat(awa.page, 'Bih');
  two.push(['Bih', 'Bring some salt'], ['Bih', 'Where are you?'], ...written.map((text): Talk[0] => ['Awa', text]));
  await expectMessages(bih.page, seenBy('Bih', two, false));
  await expectMessages(awa.page, seenBy('Awa', two, false));
  await waitForReaction(bih.page, 'Bring some salt', '👍');
  for (const text of written) await bubble(awa.page, text, 'Read').waitFor();
  await bubble(bih.page, 'Where are you?', 'Read').waitFor();

  // Another person signs in on Awa's phone.
  const chat = awa.page.url();
  await leaveChat(awa.page);
  await signOut(awa.page);
  await signUp(awa.page, 'Dia');
  const everShown = await watchMessages(awa.page);
  await returnTo(awa.page, chat);
  await awa.page.getByRole('button').first().waitFor();
  assert.deepEqual(await everShown(), []);

  for (const { alerts, errors } of [awa, bih, cyr]) assert.deepEqual({ alerts, errors }, { alerts: [], errors: [] });
  await world.stopBackend();
  const said = [...two, ...three].map(([, text]) => text);
  assert.deepEqual(await readable(world.data, [...said, 'The plantains are ready', 'Join us, Cyr']), []);
  const stored = storedFiles(world.data);
  assert.ok(stored.length > 0, 'The photo is not where it was looked for');
  assert.ok(!stored.some((file) => file.includes('JFIF')), 'The photo lies there for everybody to see');
}

const storedFiles = (data: string): Buffer[] =>
  readdirSync(join(data, 'files'), { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => readFileSync(join(entry.parentPath, entry.name)));

/** Returns the texts that are readable in the backend's database and files, and where. */
async function readable(data: string, texts: readonly string[]): Promise<string[]> {
  const backend = await startBackend({ data, jobs: false });
  const found: string[] = [];
  try {
    const tables = await backend.db.system(
      `select format('%I.%I', schemaname, tablename) as name from pg_tables
       where schemaname not in ('pg_catalog', 'information_schema')`,
    );
    for (const { name } of tables as { name: string }[]) {
      const rows = (await backend.db.system(`select t::text as row from ${name} t`)) as { row: string }[];
      const all = rows.map(({ row }) => row).join('\n');
      found.push(...texts.filter((text) => all.includes(text)).map((text) => `${text} (${name})`));
    }
  } finally {
    await backend.close();
  }
  return found;
}
