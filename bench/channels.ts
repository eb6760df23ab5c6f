/** Compares channels of different sizes: the largest must not be much slower than a small one. */
import { randomUUID } from 'node:crypto';
import type { SupabaseClient } from '@supabase/supabase-js';
import { startBackend } from '../backend/start.ts';
import { person } from './backend.ts';
import { medianTime, type Row } from './rows.ts';

const SIZES = [
  { followers: 10, updates: 10 },
  { followers: 100_000, updates: 10_000 },
];
const RUNS = 101;

export async function benchChannels(): Promise<Row[]> {
  const backend = await startBackend({ jobs: false });
  const { db, url } = backend;
  try {
    const owner = await person(url, 0);
    await db.system(`insert into auth.users (id, email)
      select gen_random_uuid(), 'follower' || i from generate_series(1, ${SIZES.at(-1)!.followers}) i`);
    const channels: { id: string; follower: SupabaseClient; size: string }[] = [];
    for (const [i, { followers, updates }] of SIZES.entries()) {
      const id = randomUUID();
      await owner.client
        .from('channels')
        .insert({ id, name: `Radio ${i}` })
        .throwOnError();
      await db.system(`insert into public.channel_follows (channel_id, user_id)
        select '${id}', u.id from auth.users u where u.email like 'follower%' limit ${followers}`);
      await db.system(`insert into public.channel_posts (channel_id, kind, body)
        select '${id}', 'text', 'Bulletin ' || n from generate_series(1, ${updates}) n`);
      const { client } = await person(url, i + 1);
      await client.from('channel_follows').insert({ channel_id: id }).throwOnError();
      const size = `${followers.toLocaleString('en')} followers, ${updates.toLocaleString('en')} updates`;
      channels.push({ id, follower: client, size });
    }
    await db.system('vacuum analyze');

    const rows: Row[] = [];
    const measure = async (name: string, ask: (channel: (typeof channels)[number]) => PromiseLike<unknown>) => {
      // A warm-up run, because the first requests are always slower.
      for (const channel of channels) await medianTime(RUNS, () => ask(channel));
      for (const channel of channels) {
        const value = await medianTime(RUNS, () => ask(channel));
        rows.push({ name: `${name}, ${channel.size}`, value, unit: 'ms' });
      }
    };
    await measure('the newest page', ({ id, follower }) =>
      follower.rpc('channel_feed', { ch: id, before: null, lim: 30 }).throwOnError(),
    );
    await measure('one’s own channels', ({ follower }) => follower.rpc('my_channels').throwOnError());
    await measure('posting', ({ id }) =>
      owner.client.from('channel_posts').insert({ channel_id: id, kind: 'text', body: 'News' }).throwOnError(),
    );
    return rows;
  } finally {
    await backend.close();
  }
}
