/*
 * Starts a backend, signs up fifteen people and lets each of them listen to the same three tables
 * over a channel of their own. Whatever a listener receives is appended to that person's `heard`
 * array as a short string. The first person then creates a group with the next two, removes them
 * at different moments and makes changes in between, while the remaining twelve must hear nothing
 * at all.
 */
import assert from 'node:assert/strict';
import { randomUUID } from 'node:crypto';
import { test } from 'node:test';
import type { SupabaseClient } from '@supabase/supabase-js';
import { testBackend } from './harness.ts';

test('while many are connected, changes of a chat reach its members and whoever they concern, and nobody else', async () => {
  const backend = await testBackend({ functions: 'none' });
  const people: { own: SupabaseClient; id: string; heard: string[] }[] = [];
  try {
    for (let i = 0; i < 15; i++) {
      const own = backend.client();
      const phone = `+2376500000${10 + i}`;
      const { data } = await own.auth.signUp({
        email: `p${phone.slice(1)}@phone.ruzuvavi.app`,
        password: randomUUID(),
      });
      const id = data.user!.id;
      await own
        .from('profiles')
        .insert({ id, phone, name: `Person ${i}` })
        .throwOnError();
      const heard: string[] = [];
      const channel = own.channel(`chats ${i}`);
      for (const table of ['messages', 'chat_signals', 'conversations']) {
        // A new message with the body "Fish" becomes "messages Fish". A row with neither column
        // leaves only the table name, so a changed group is heard as "conversations".
        channel.on('postgres_changes', { event: '*', schema: 'public', table }, ({ new: row }) =>
          heard.push(`${table} ${'what' in row ? row.what : 'body' in row ? row.body : ''}`.trim()),
        );
      }
      // A change made before the listener is registered could be missed, so the next step waits
      // until the channel reports "ok".
      await new Promise<void>((resolve) => {
        channel.on('system', {}, ({ status }) => status === 'ok' && resolve()).subscribe();
      });
      people.push({ own, id, heard });
    }
    const [ada, ben, cleo, ...others] = people;
    const members = [ben!.id, cleo!.id];
    const { data: conv } = await ada!.own.rpc('create_group', { title: 'Market', members }).throwOnError();
    await ada!.own.rpc('remove_group_member', { conv, member: cleo!.id }).throwOnError();
    // Polls every 10 ms for about ten seconds at most. The text must match an entry exactly.
    const hears = async ({ heard }: { heard: string[] }, what: string) => {
      for (let i = 0; i < 1000 && !heard.includes(what); i++) await new Promise((resolve) => setTimeout(resolve, 10));
      assert.ok(heard.includes(what), `${what}, but only ${heard}`);
    };
    await hears(cleo!, 'chat_signals left');
    await ada!.own.from('messages').insert({ id: randomUUID(), conversation_id: conv, body: 'Fish' }).throwOnError();
    await ada!.own.rpc('set_group_description', { conv, txt: 'On Friday' }).throwOnError();
    for (const what of ['messages Fish', 'conversations']) await hears(ben!, what);
    await ada!.own.rpc('remove_group_member', { conv, member: ben!.id }).throwOnError();
    await hears(ben!, 'chat_signals left');
    // Absence can be checked without a delay here: Ben has already heard of his own removal, which
    // happened after "Fish" was sent.
    assert.ok(!cleo!.heard.includes('messages Fish'));
    assert.deepEqual(
      others.flatMap(({ heard }) => heard),
      [],
    );
  } finally {
    await Promise.all(people.map(({ own }) => own.removeAllChannels()));
    await backend.close();
  }
});
