/** An evening of three people: everything that a day with the app is made of, in one go. */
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
  photoShown,
  react,
  reactionShown,
  reply,
  returnTo,
  send,
  sendPhoto,
  signOut,
  signUp,
  watchMessages,
} from './steps.ts';
import type { World } from './world.ts';

type Talk = [by: string, text: string][];

/** A talk as one of them has it on the screen. In a chat of two nobody needs names. */
const seenBy = (reader: string, talk: Talk, names: boolean): string[] =>
  talk.map(([by, text]) => (by === reader ? `You: ${text}` : names ? `${by}: ${text}` : text));

/** `disturb` is called where a fault of the network or the backend hurts most. */
export async function evening(world: World, disturb = async () => {}): Promise<void> {
  const [awa, bih, cyr] = await Promise.all([world.phone(), world.phone(), world.phone()]);
  const [, bihNumber, cyrNumber] = await Promise.all([
    signUp(awa.page, 'Awa'),
    signUp(bih.page, 'Bih'),
    signUp(cyr.page, 'Cyr'),
  ]);

  // Two write to each other.
  await findByNumber(awa.page, bihNumber, 'Bih');
  await send(awa.page, 'Are we cooking tonight?');
  await openChat(bih.page, 'Awa');
  await reply(bih.page, 'Are we cooking tonight?', 'Yes, ndole at my place');
  await react(awa.page, 'Yes, ndole at my place', '😂');
  await reactionShown(bih.page, 'Yes, ndole at my place', '😂');
  const photo = await bih.page.screenshot({ type: 'jpeg' });
  await sendPhoto(bih.page, photo, 'The plantains are ready');
  await photoShown(awa.page, 'The plantains are ready');
  const two: Talk = [
    ['Awa', 'Are we cooking tonight?'],
    ['Bih', 'Yes, ndole at my place'],
    ['Bih', '📷 Photo'],
  ];
  await expectMessages(awa.page, seenBy('Awa', two, false));
  await expectMessages(bih.page, seenBy('Bih', two, false));
  await leaveChat(awa.page);

  // Three write to each other.
  await findByNumber(awa.page, cyrNumber, 'Cyr');
  await send(awa.page, 'Join us, Cyr');
  await leaveChat(awa.page);
  await newGroup(awa.page, 'Kitchen', ['Bih', 'Cyr']);
  const calm = disturb();
  await send(awa.page, 'Who brings the drinks?');
  await calm;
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

  // One loses the network, goes on, and closes the app before it is back.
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
  // A page that is closed at once is back online for its last milliseconds.
  await awa.page.goto('about:blank');
  await awa.page.close();
  await send(bih.page, 'Where are you?');
  await disturb();
  // Messages stand in the order in which they arrive, and this one may have to be sent again.
  await bubble(bih.page, 'Where are you?', ARRIVED).waitFor();
  await awa.context.setOffline(false);
  await awa.openApp();
  await openChat(awa.page, 'Bih');
  two.push(['Bih', 'Bring some salt'], ['Bih', 'Where are you?'], ...written.map((text): Talk[0] => ['Awa', text]));
  await expectMessages(bih.page, seenBy('Bih', two, false));
  await expectMessages(awa.page, seenBy('Awa', two, false));
  await reactionShown(bih.page, 'Bring some salt', '👍');
  for (const text of written) await bubble(awa.page, text, 'Read').waitFor();
  await bubble(bih.page, 'Where are you?', 'Read').waitFor();

  // The phone passes into other hands.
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

/** Which of the texts somebody finds who holds the backend's data in his hands, and where. */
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
