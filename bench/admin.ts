/** The admin console with 20,000 users who have sent 200,000 messages today. */
import { startBackend } from '../backend/start.ts';
import { person } from './backend.ts';
import { medianTime, type Row } from './rows.ts';

const PEOPLE = 20_000;

export async function benchAdmin(): Promise<Row[]> {
  const backend = await startBackend({ jobs: false });
  const { db, url } = backend;
  try {
    const { id, client } = await person(url, 0);
    await db.system(`do $$
    declare
      others uuid[] := array(select gen_random_uuid() from generate_series(1, ${PEOPLE}) order by 1);
    begin
      -- With triggers on, these inserts would take minutes.
      perform set_config('session_replication_role', 'replica', true);
      insert into private.staff values ('${id}', true);
      insert into auth.users (id, email)
        select others[i], private.account_mail((237660000000 + i)::text) from generate_series(1, ${PEOPLE}) i;
      insert into public.profiles (id, phone, name) select id, private.account_phone(id), 'Somebody' from unnest(others) id;
      insert into private.presence (user_id, online) select id, false from unnest(others) id;
      insert into public.conversations (kind, pair)
        select 'direct', others[2 * i - 1:2 * i] from generate_series(1, ${PEOPLE / 2}) i;
      insert into private.chat_heads (conversation_id, members, counted) select id, 2, 20 from public.conversations;
      insert into public.conversation_members (conversation_id, user_id, spoke, cleared_at, joined_at, last_delivered_at)
        select c.id, uid, true, '2020-01-01', '2020-01-01', now() from public.conversations c, unnest(c.pair) uid;
      insert into public.messages (id, conversation_id, sender_id, body, created_at)
        select gen_random_uuid(), c.id, c.pair[1 + n % 2], 'e2e1:' || repeat(md5(n::text), 8),
          private.today() + n * interval '1 millisecond'
        from generate_series(1, 20) n, public.conversations c;
    end $$`);
    await db.system('vacuum analyze');
    const ask = async (name: string, args?: object) => (await client.rpc(name, args).throwOnError()).data as unknown;
    const { messagesToday } = (await ask('admin_stats')) as { messagesToday: number };
    if (messagesToday !== 200_000) throw new Error(`admin_stats counted ${messagesToday} messages`);
    const card = (title: string) =>
      medianTime(
        1,
        async () => void (await ask('admin_official_send', { card: { en: { t: title } }, audience: 'all' })),
      );
    return [
      { name: 'admin_stats', value: await medianTime(5, () => ask('admin_stats')), unit: 'ms' },
      { name: 'admin_usage', value: await medianTime(5, () => ask('admin_usage')), unit: 'ms' },
      { name: 'admin_engagement', value: await medianTime(5, () => ask('admin_engagement')), unit: 'ms' },
      {
        name: 'search for people',
        value: await medianTime(5, () => ask('admin_users_search', { q: 'body' })),
        unit: 'ms',
      },
      {
        name: 'first card to everybody',
        value: await card('One'),
        unit: 'ms',
      },
      { name: 'the next card', value: await card('Two'), unit: 'ms' },
    ];
  } finally {
    await backend.close();
  }
}
