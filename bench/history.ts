/** Response times for a user with 1,000 chats and 200,000 messages, half of them in one old group. */
import { type Backend, startBackend } from '../backend/start.ts';
import { person, read } from './backend.ts';
import { medianTime, type Row } from './rows.ts';

const RUNS = 15;

/**
 * Creates the old messages of the user `me` and returns the large group's ID. With triggers on, this would take
 * minutes, so the triggers are off and this script also writes the data that they maintain. All messages are unread,
 * one in a hundred is unencrypted.
 */
async function writeHistory({ db }: Backend, me: string): Promise<string> {
  await db.system(`do $$
  declare
    others uuid[] := array(select gen_random_uuid() from generate_series(1, 900));
    chat uuid;
  begin
    insert into auth.users (id, email)
      select others[i], private.account_mail((237660000000 + i)::text) from generate_series(1, 900) i;
    insert into public.profiles (id, phone, name, avatar_path)
      select id, private.account_phone(id), 'Somebody', 'u/' || id || '/face.jpg' from unnest(others) id;
    perform private.open_chat('direct', array[least('${me}', id), greatest('${me}', id)]) from unnest(others) id;
    for i in 1..100 loop
      insert into public.conversations (kind, title, owner) values ('group', 'Group ' || i, '${me}') returning id into chat;
      insert into private.chat_heads (conversation_id) values (chat);
      perform private.let_in(chat, array['${me}'::uuid], 'admin'), private.let_in(chat, others[8 * i:8 * i + 48]);
    end loop;

    perform set_config('session_replication_role', 'replica', true);
    update private.chat_heads set counted = case when conversation_id = chat then 100100 else 100 end;
    insert into public.messages (id, conversation_id, sender_id, kind, body, created_at)
      select gen_random_uuid(), h.conversation_id, m.people[1 + n % cardinality(m.people)],
        case when n % 10 = 5 then 'image' else 'text' end,
        case when n % 100 = 0 then 'Plantains at the market ' || n else 'e2e1:' || repeat(md5(n::text), 8) end,
        h.last_at - n * interval '1 minute'
      from private.chat_heads h
      join (select conversation_id, array_agg(user_id) as people from public.conversation_members group by 1) m
        using (conversation_id)
      cross join generate_series(1, h.counted) n order by n desc;
    update public.conversation_members set hidden = false, spoke = true, cleared_at = '2020-01-01', joined_at = '2020-01-01';
    update private.read_points set read_at = '2020-01-01';
  end $$`);
  await db.system('vacuum analyze');
  return (await db.system<{ id: string }>(`select id from public.conversations where title = 'Group 100'`))[0]!.id;
}

export async function benchHistory(): Promise<Row[]> {
  const backend = await startBackend({ jobs: false });
  try {
    const [me, newcomer] = [await person(backend.url, 0), await person(backend.url, 1)];
    const chat = await writeHistory(backend, me.id);
    await me.client.rpc('add_group_members', { conv: chat, members: [newcomer.id] }).throwOnError();
    const { data: chats } = await me.client.rpc('my_chats').throwOnError();
    const known = (chats as { mark: number }[]).map(({ mark }) => mark);
    const longAgo = new Date(Date.now() - 90_000 * 60_000).toISOString();

    const questions: [name: string, rows: number, ask: () => PromiseLike<{ data: unknown }>][] = [
      ['my_chats, 1,000 chats with 200,000 messages', 1000, () => me.client.rpc('my_chats').throwOnError()],
      ['the same while nothing has changed', 0, () => me.client.rpc('my_chats', { known }).throwOnError()],
      ['my_chats of somebody with one of them', 1, () => newcomer.client.rpc('my_chats').throwOnError()],
      ['newest page of a chat of 100,000 messages', 50, () => read(me.client, chat)],
      ['the page 90,000 messages back', 50, () => read(me.client, chat).lt('created_at', longAgo)],
      ['first page of a newcomer to that chat', 1, () => read(newcomer.client, chat)],
      ['search in all chats', 200, () => me.client.rpc('search_messages', { q: 'plantain' }).throwOnError()],
      ['newest photos of all chats', 100, () => me.client.rpc('recent_by_kind', { kinds: ['image'] }).throwOnError()],
    ];
    const rows: Row[] = [];
    for (const [name, expected, ask] of questions) {
      const { length } = (await ask()).data as unknown[];
      if (length !== expected) throw new Error(`${name}: ${length} rows instead of ${expected}`);
      rows.push({ name, value: await medianTime(RUNS, ask), unit: 'ms' });
    }
    return rows;
  } finally {
    await backend.close();
  }
}
