/*
 * Plays the everyday use of the app with two phones, Amina's and Ben's, which run the app's built
 * script against one test backend. Both sign up once before the tests, and the tests then build on
 * each other: they share the phones, the conversation and the messages, so their order matters and
 * a single one can't run alone. Steps on a phone wait until the screen shows what they need, and
 * effects that no screen shows are looked up in the backend's database. The last two tests check
 * the script as a whole: that its parts and screens load, and that the phone's engine knows its
 * globals.
 */
import assert from 'node:assert/strict';
import { execFile } from 'node:child_process';
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { promisify } from 'node:util';
import { root } from '../../backend/root.ts';
import { type TestBackend, testBackend } from '../backend/harness';
import { killAll, newDisk, type Phone, scriptFile, startPhone, until } from './phone';

/** Also built into the script: see `buildApp`. */
const CODE = '123456';

/**
 * The disk is kept beside the phone because it outlives it: Ben's phone is killed and started
 * again several times, and each new one gets the same disk and so the same account.
 */
interface Person {
  phone: Phone;
  number: string;
  disk: ReturnType<typeof newDisk>;
}

let backend: TestBackend;
let amina: Person;
let ben: Person;

/**
 * Goes through the sign-up screens as a person would. The welcome at the end is awaited, so that
 * the caller gets a phone that is ready for chats.
 */
async function signUp(name: string, number: string): Promise<Person> {
  const disk = newDisk();
  const phone = await startPhone(backend.url, disk);
  phone.openApp();
  await phone.tap('Get started');
  await phone.type('Phone number', number);
  await phone.tap('Send code');
  await phone.type('6-digit code', CODE);
  await phone.tap('Confirm');
  await phone.type('Your name', name);
  await phone.tap('Continue');
  await phone.shows(`Welcome, ${name}!`);
  return { phone, disk, number };
}

async function send({ phone }: Person, text: string): Promise<void> {
  await phone.type('Message', text);
  await phone.tap('Send');
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

const rows = (statement: string) => backend.db.system<Record<string, string>>(statement);
/**
 * Oldest first, so the first row is Amina's question about the fish in all tests that take it.
 */
const messages = () => rows('select id, conversation_id, created_at, body from public.messages order by created_at');

before(async () => {
  // Must be set before the backend starts, and equals the code that `signUp` types.
  process.env.TEST_CODE = CODE;
  backend = await testBackend();
  // The elements are evaluated one after the other, so Ben's sign-up begins when Amina's is
  // complete.
  [amina, ben] = [await signUp('Amina', '670000001'), await signUp('Ben', '670000002')];
});
after(() => {
  killAll();
  // If the start of the backend failed there is nothing to close, and the first error stays the
  // visible one.
  return backend?.close();
});

test('two people write to each other, and the backend cannot read it', async () => {
  await amina.phone.tap('New chat');
  await amina.phone.tap('Chat with a phone number');
  await amina.phone.type('Phone number', ben.number);
  await amina.phone.tap('Find');
  await amina.phone.tap('Send a message');
  await send(amina, 'Is the fish fresh?');
  await ben.phone.tap('Is the fish fresh?');
  await send(ben, 'From this morning');
  await amina.phone.shows('From this morning');
  // The prefix marks an encrypted body. Plain text in any row would fail here.
  for (const { body } of await messages()) assert.match(body!, /^e2e1:/);
});

/** Presses a button of the notification for the first message, while Ben's app is closed. */
async function press(button: string, { input = '', isOnline = true } = {}): Promise<void> {
  const [first] = await messages();
  const data = { conversationId: first!.conversation_id, messageId: first!.id, messageAt: first!.created_at };
  const detail = { notification: { id: 'chat', data }, pressAction: { id: button }, input };
  const phone = await startPhone(backend.url, ben.disk, { isOnline });
  // The script is started but `openApp` isn't called, so the task runs without a screen, as after
  // a press while the app is closed.
  await phone.native.runTask('app.notifee.notification-event', JSON.stringify({ type: 2, detail }));
  // Android ends the script as soon as the task is done.
  phone.kill();
  // The list can still be read after the end of the script, and holds what went wrong until then.
  assert.deepEqual(phone.errors, []);
}

const reaction = (emoji: string) =>
  until(`the reaction ${emoji}`, async () => {
    const found = await rows(`select 1 from public.message_reactions where emoji = '${emoji}'`);
    // Returns the number and not the list, because `until` takes an empty list for a success but
    // goes on waiting at 0.
    return found.length;
  });

test('an answer to a notification is sent once and a reaction arrives, while the app is closed', async () => {
  // Ends Ben's script first, since `press` starts another one on the same disk.
  ben.phone.kill();
  await press('reply', { input: 'Come before noon' });
  await press('react 👍');
  await amina.phone.shows('Come before noon');
  await reaction('👍');
  // A killed phone can't be used again, so a new one takes its place. It must find the reply that
  // the closed app sent.
  ben.phone = await startPhone(backend.url, ben.disk);
  ben.phone.openApp();
  await ben.phone.tap('You: Come before noon');
  await ben.phone.shows('Is the fish fresh?');
  await send(ben, 'Bring a bag');
  await amina.phone.shows('Bring a bag');
  // The question, the answer from the morning, the reply and the bag make four. A reply that was
  // sent twice would make five.
  assert.equal((await messages()).length, 4);
});

test('the app starts without a network, and what was done there arrives later', async () => {
  ben.phone.leaveApp();
  // The app stores its latest state in the background.
  await pause(1000);
  ben.phone.kill();
  // The reaction can't leave the phone now. It has to wait on the disk, since this script ends at
  // once, and it is the next one that delivers it.
  await press('react ❤️', { isOnline: false });
  ben.phone = await startPhone(backend.url, ben.disk, { isOnline: false });
  ben.phone.openApp();
  await ben.phone.tap(/^You: /);
  await ben.phone.shows('Is the fish fresh?');
  await send(ben, 'A big one');
  // Ben sees his own message while still offline. The pattern leaves room for more text after it.
  await ben.phone.shows(/^A big one/);
  ben.phone.setOnline(true);
  await amina.phone.shows('A big one');
  await reaction('❤️');
});

test("a phone without Google's services tells of messages while the app runs", async () => {
  // The app registers for pushes some seconds after its start.
  await pause(4000);
  // The message must be sent after Ben has left the app, because this test is about an app in the
  // background.
  ben.phone.leaveApp();
  await send(amina, 'Two kilos');
  await until('the notification', () => ben.phone.notices.includes('Two kilos'));
});

test('a call notices that its room does not answer, and can be ended', async () => {
  const { phone } = amina;
  // Only new sockets are affected. Those that the phones already have open go on working, so the
  // call itself can still start.
  for (const one of [phone, ben.phone]) one.ignoreSockets();
  // Shortens the waits before the call gives up: 30 seconds would take 3. It must come before the
  // tap, as running timers keep their time.
  phone.hurry(10);
  await phone.tap('Voice call');
  await phone.shows('Connecting…');
  await until(
    'the failed connection',
    async () => (await rows("select 1 from private.call_notes where what like 'room failed%'")).length,
  );
  await phone.tap('Hang up');
});

/** Where a screen needs more than an id. */
const PLACES: Record<string, string> = { '[kind]': 'photos', '[doc]': 'protection' };

test('every part of the script loads, and every screen opens', async () => {
  const { phone } = ben;
  const [first] = await messages();
  // Emptied in place, because the phone goes on writing to this same list.
  phone.errors.length = 0;
  const router = phone.native.loadAll();
  assert.deepEqual(phone.errors, []);
  // Derives the routes from the file names: "(tabs)/a.tsx" becomes "/a" and "b/index.tsx" becomes
  // "/b". A new screen is therefore tested without any change here. Layouts, the not-found screen
  // and the screens of the (auth) group are left out.
  const routes = readdirSync(join(root, 'src/screens'), { recursive: true, encoding: 'utf8' })
    .filter((file) => file.endsWith('.tsx') && !/_layout|\+not-found|\(auth\)/.test(file))
    .map((file) => `/${file.replace(/(\/?index)?\.tsx$/, '').replace('(tabs)/', '')}`);
  const failed: string[] = [];
  for (const route of routes) {
    // Fills each part in brackets: "/b/[doc]" opens as "/b/protection", and a part without an
    // entry in PLACES gets the id of an existing conversation.
    router.push(route.replace(/\[\w+\]/g, (part) => PLACES[part] ?? first!.conversation_id!));
    await pause(50);
    // Takes the errors out of the list after each screen, so that they are reported under the
    // route that was open when they came.
    failed.push(...phone.errors.splice(0).map((error) => `${route}: ${error}`));
  }
  assert.deepEqual(failed, []);
});

const COMPILERS: Partial<Record<NodeJS.Platform, string>> = {
  linux: 'linux64-bin/hermesc',
  darwin: 'osx-bin/hermesc',
  win32: 'win64-bin/hermesc.exe',
};
/**
 * Globals that packages use only in browsers, in tests, or in functions that nothing calls. Look where a new one is used
 * before you add it.
 */
const NEVER_REACHED = new Set(
  `AudioContext DecompressionStream EventTarget HTMLAudioElement HTMLVideoElement Image RTCPeerConnectionIceErrorEvent
  RTCRtpScriptTransform ResizeObserver __magic__ getComputedStyle hasHexBuiltin jest`.split(/\s+/),
);

test("the phone's engine compiles the script, and knows all its globals", async () => {
  const compiler = join(root, 'node_modules/hermes-compiler/hermesc', COMPILERS[process.platform]!);
  const folder = mkdtempSync(join(tmpdir(), 'ruzuvavi-engine-'));
  // The compiler replaces the output file, so it can't be /dev/null: as root it would delete the device.
  const options = ['-O0', '-emit-binary', '-out', join(folder, 'script'), '-Wundefined-variable', scriptFile];
  // There is a warning for each undeclared variable, which can exceed the default limit for output
  // and would end the compiler early; 2 ** 28 bytes are 256 MiB. The folder is removed even if the
  // compiler fails.
  const { stderr } = await promisify(execFile)(compiler, options, { maxBuffer: 2 ** 28 }).finally(() =>
    rmSync(folder, { recursive: true }),
  );
  const used = [...stderr.matchAll(/the variable "(\w+)" was not declared/g)].map(([, name]) => name!);
  // Some globals are always undeclared. If none is found, the wording of the warning has changed,
  // and the next check would pass without checking anything.
  assert.ok(used.length > 0);
  assert.deepEqual(
    used.filter((name) => !amina.phone.native.hasGlobal(name) && !NEVER_REACHED.has(name)),
    [],
  );
});
