/** Traffic for sending short texts, on this backend and through the gateway of a hosted project. */
import type { SupabaseClient } from '@supabase/supabase-js';
import type { Page } from 'playwright-core';
import { ARRIVED, bubble, chatLine, findByNumber, leaveChat, openChat, send } from '../e2e/steps.ts';
import { inWorld, type World } from '../e2e/world.ts';
import { newKey } from '../tests/support/newKey.ts';
import { person } from './backend.ts';
import { startGateway } from './gateway.ts';
import { type Meter, startMeter } from './meter.ts';
import type { Row } from './rows.ts';

const TEXTS = 100;

/** The app loads its later files in the background. They are no part of what is measured. */
async function allLoaded(page: Page, meter: Meter): Promise<void> {
  do {
    meter.kilobytes();
    await page.waitForTimeout(PAUSE_MS);
  } while (meter.kilobytes() > 1);
}

async function sendTexts(world: World, way: string, through: string): Promise<Row> {
  const meter = await startMeter(through);
  const at = meter.url.replace('http:', new URL(through).protocol);
  const other = await world.person('Bih');
  const { page } = await world.person('Awa', { at });
  await findByNumber(page, other.number, 'Bih');
  await send(page, 'Hello');
  await openChat(other.page, 'Awa');
  await bubble(page, 'Hello', 'Read').waitFor();
  await allLoaded(page, meter);
  for (let i = 1; i <= TEXTS; i++) {
    await send(page, `Word ${i} by hand`);
    await bubble(page, `Word ${i} by hand`, ARRIVED).waitFor();
  }
  await bubble(page, `Word ${TEXTS} by hand`, 'Read').waitFor();
  const value = meter.kilobytes();
  meter.close();
  return { name: `${TEXTS} texts sent, over ${way}`, value, unit: 'kB' };
}

/** The size of a large group, and of the smallest one. */
const GROUPS = [2, 300];
const IN_GROUP = 6;
/** Marks of messages that arrive together are sent together. These texts come one by one. */
const PAUSE_MS = 4000;

/** An account with an encryption key, so that texts to its chats are encrypted for it too. It has no app. */
async function silentPerson(url: string, index: number) {
  const one = await person(url, index);
  const { kid, pub } = newKey();
  await one.client.rpc('publish_e2e_key', { key_id: kid, public_key: pub }).throwOnError();
  return one;
}

const AT_ONCE = 20;

/** The phones of these people receive the last text of a chat, and then they read it. */
async function receiveAndRead(people: readonly { client: SupabaseClient }[], chat: string): Promise<void> {
  for (let from = 0; from < people.length; from += AT_ONCE) {
    await Promise.all(
      people.slice(from, from + AT_ONCE).map(async ({ client }) => {
        await client.rpc('mark_delivered').throwOnError();
        await client.rpc('mark_read_upto', { conv: chat, upto: new Date().toISOString() }).throwOnError();
      }),
    );
  }
}

/** What one short text in a group costs its writer and one of its readers. */
async function sendToGroup(world: World, through: string, members: number): Promise<Row[]> {
  const [near, far] = [await startMeter(through), await startMeter(through)];
  const at = (meter: typeof near) => ({ at: meter.url.replace('http:', new URL(through).protocol) });
  const writer = await world.person('Awa', at(near));
  const reader = await world.person('Bih', at(far));
  const others: Awaited<ReturnType<typeof silentPerson>>[] = [];
  const title = `Group of ${members}`;
  const maker = await silentPerson(world.url, members * 1000);
  while (others.length < members - 2) {
    const next = Array.from({ length: Math.min(AT_ONCE, members - 2 - others.length) }, (_, i) =>
      silentPerson(world.url, members * 1000 + others.length + 2 + i),
    );
    others.push(...(await Promise.all(next)));
  }
  const people = [writer.id, reader.id, ...others.map(({ id }) => id)];
  const { data: chat } = await maker.client.rpc('create_group', { title, members: people }).throwOnError();
  await maker.client.rpc('leave_group', { conv: chat }).throwOnError();
  await openChat(writer.page, title);
  await send(writer.page, 'Hello');
  await bubble(writer.page, 'Hello', ARRIVED).waitFor();
  await openChat(reader.page, title);
  await bubble(reader.page, 'Hello').waitFor();
  await leaveChat(reader.page);

  const settled = async (...pages: Page[]) => {
    await writer.page.waitForTimeout(PAUSE_MS);
    await Promise.all(pages.map((page) => page.waitForLoadState('networkidle')));
  };
  const rows: Row[] = [];
  const note = (name: string, meter: typeof near) =>
    rows.push({ name: `one text in a group of ${members}, ${name}`, value: meter.kilobytes() / IN_GROUP, unit: 'kB' });
  const sendAll = async (word: string, arrives: (text: string) => Promise<void>) => {
    await settled(writer.page, reader.page);
    near.kilobytes();
    far.kilobytes();
    for (let i = 1; i <= IN_GROUP; i++) {
      await send(writer.page, `${word} ${i}`);
      await arrives(`${word} ${i}`);
      await receiveAndRead(others, chat);
      await settled();
    }
  };
  await sendAll('Mango', (text) => chatLine(reader.page, title).getByText(text).waitFor());
  note('its writer', near);
  note('a reader with the list open', far);
  await openChat(reader.page, title);
  await bubble(reader.page, `Mango ${IN_GROUP}`).waitFor();
  await settled(reader.page);
  rows.push({ name: `opening it after ${IN_GROUP} texts`, value: far.kilobytes(), unit: 'kB' });
  await sendAll('Papaya', (text) => bubble(reader.page, text).waitFor());
  note('a reader with the chat open', far);
  for (const one of [writer, reader]) await one.context.close();
  near.close();
  far.close();
  return rows;
}

export const benchTraffic = () =>
  inWorld({}, async (world) => {
    const plain = await sendTexts(world, 'HTTP/1.1', world.url);
    const gateway = await startGateway(world.url);
    const hosted = await sendTexts(world, 'HTTP/2', gateway.url);
    const groups: Row[] = [];
    for (const members of GROUPS) groups.push(...(await sendToGroup(world, gateway.url, members)));
    gateway.close();
    return [plain, hosted, ...groups];
  });
