import assert from 'node:assert/strict';
import { randomUUID } from 'node:crypto';
import { test } from 'node:test';
import { as, newGroup, newPerson, newSession, type Person, say, sql, system, visitor } from './harness';

interface ChatRow {
  conversation_id: string;
  other_name: string | null;
  other_phone: string | null;
  photo_path: string | null;
  last_id: string | null;
  last_body: string;
  last_at: string;
  unread: number;
  mentioned: boolean;
  marked_unread: boolean;
  other_last_read_at: string | null;
  other_last_delivered_at: string | null;
}

const chatsOf = async (person: Person) =>
  (await as(person).run('select * from public.my_chats()')) as unknown as ChatRow[];
const rowOf = async (person: Person, chat: string) =>
  (await chatsOf(person)).find((row) => row.conversation_id === chat);
const detailsOf = (person: Person, chat: string) =>
  as(person).value<Record<string, unknown> & { members: Record<string, unknown>[]; me: Record<string, unknown> }>(
    sql`select public.chat_details(${chat})`,
  );
const chatOf = (one: Person, other: Person) => as(one).value<string>(sql`select public.start_direct_chat(${other.id})`);
const read = (person: Person, chat: string) => as(person).run(sql`select public.mark_read(${chat})`);
const change = (person: Person, chat: string, what: string) =>
  as(person).run(
    `update public.conversation_members set ${what} where conversation_id = '${chat}' and user_id = '${person.id}'`,
  );
const timeOf = async (message: string) =>
  (await system<{ at: string }>(sql`select created_at::text as at from public.messages where id = ${message}`))[0]!.at;

test('two people share a single chat, which the other person sees after the first message', async () => {
  const [ada, ben] = [await newPerson('Ada'), await newPerson('Ben')];
  const chat = await chatOf(ada, ben);
  assert.equal(await chatOf(ben, ada), chat);
  await change(ben, chat, 'hidden = true');
  assert.equal((await rowOf(ada, chat))?.last_id, null);
  assert.equal(await rowOf(ben, chat), undefined);
  await say(ada, chat);
  const row = await rowOf(ben, chat);
  assert.deepEqual([row?.other_name, row?.other_phone, row?.unread], ['Ada', ada.phone, 1]);
  assert.equal(
    (await rowOf(ada, chat))?.other_phone,
    null,
    'a phone number is visible only after its owner has written',
  );
  await change(ben, chat, 'hidden = true, cleared_at = now()');
  assert.equal(await rowOf(ben, chat), undefined);
  await say(ada, chat);
  assert.equal((await rowOf(ben, chat))?.unread, 1, 'a deleted chat comes back with the next message');
  await as(ada).refused(sql`select public.start_direct_chat(${ada.id})`, /no such person/);
});

test('a long chat list is paged', async () => {
  const ada = await newPerson('Ada');
  const chats = [await newGroup(ada), await newGroup(ada), await newGroup(ada)];
  await change(ada, chats[0]!, 'pinned_at = now()');
  const page = async (skip: number) =>
    (await as(ada).run(sql`select conversation_id as id from public.my_chats(${skip})`)).map((row) => row.id);
  assert.deepEqual(await page(0), [chats[0], chats[2], chats[1]]);
  assert.deepEqual([await page(1), await page(3)], [[chats[2], chats[1]], []]);
});

test('a client that has the chat list gets only the changed rows', async () => {
  const [ada, ben] = [await newPerson('Ada'), await newPerson('Ben')];
  const [talk, quiet, gone] = [await newGroup(ada, ben), await newGroup(ada), await newGroup(ada)];
  const ask = async (known: unknown[]) =>
    (await as(ada).run(sql`select conversation_id, mark from public.my_chats(0, ${known}::bigint[])`)).map((row) => [
      row.conversation_id,
      row.mark,
    ]);
  const marks = new Map((await ask([])) as [string, unknown][]);
  assert.deepEqual([...marks.keys()], [gone, quiet, talk]);
  const known = [...marks.values()];
  assert.deepEqual(await ask(known), []);
  await say(ben, talk);
  await change(ada, gone, 'hidden = true');
  const [[news, mark], ...over] = (await ask(known)) as [[string, unknown]];
  assert.equal(news, talk);
  assert.deepEqual(
    new Set(over.map(String)),
    new Set(
      [
        [null, marks.get(talk)],
        [null, marks.get(gone)],
      ].map(String),
    ),
  );
  assert.deepEqual(await ask([mark, marks.get(quiet)]), []);
});

test('users who block unknown people get no chats from them, not even ones created before', async () => {
  const [ada, stranger, friend] = [await newPerson('Ada'), await newPerson('Stranger'), await newPerson('Friend')];
  const early = await chatOf(stranger, ada);
  await newGroup(ada, friend);
  await as(ada).run(sql`update public.profiles set block_unknown = true where id = ${ada.id}`);
  await as(await newPerson()).refused(sql`select public.start_direct_chat(${ada.id})`, /unknown_blocked/);
  await assert.rejects(say(stranger, early), /unknown_blocked/);
  await say(friend, await chatOf(friend, ada));
  await say(ada, early);
  await say(stranger, early);
});

test('the unread count includes only messages of others since the last read', async () => {
  const [ada, ben, cleo] = [await newPerson('Ada'), await newPerson('Ben'), await newPerson('Cleo')];
  const chat = await newGroup(ada, ben, cleo);
  const unread = async (person: Person) => (await rowOf(person, chat))?.unread;
  const steps: [string, () => Promise<unknown>, number][] = [
    ['the line "created" does not count', async () => {}, 0],
    [
      'three messages',
      async () => {
        for (const who of [ada, cleo, ada]) await say(who, chat);
      },
      3,
    ],
    ['an own message neither counts nor marks as read', () => say(ben, chat), 3],
    [
      'deleted for everyone',
      async () => {
        const gone = await say(ada, chat);
        await as(ada).run(sql`select public.delete_for_everyone(${gone})`);
      },
      3,
    ],
    [
      'deleted for oneself, twice',
      async () => {
        const hidden = await say(ada, chat);
        for (const _ of [1, 2]) await as(ben).run(sql`select public.hide_messages(${[hidden]}::uuid[])`);
        await as(ada).run(sql`select public.delete_for_everyone(${hidden})`);
      },
      3,
    ],
    ['all read', () => read(ben, chat), 0],
    [
      'two more, the first of them read',
      async () => {
        const first = await say(ada, chat);
        await say(cleo, chat);
        await as(ben).run(sql`select public.mark_read_upto(${chat}, ${await timeOf(first)})`);
      },
      1,
    ],
    [
      'a read mark from long ago changes nothing',
      () => as(ben).run(sql`select public.mark_read_upto(${chat}, '2020-01-01')`),
      1,
    ],
    [
      'a read mark from a clock that is ahead covers only what is there',
      async () => {
        await as(ben).run(sql`select public.mark_read_upto(${chat}, '2999-01-01')`);
        await say(ada, chat);
      },
      1,
    ],
    [
      'cleared, by a clock that is ahead',
      async () => {
        await change(ben, chat, "cleared_at = '2999-01-01'");
        await say(ada, chat);
      },
      1,
    ],
  ];
  for (const [what, step, expected] of steps) {
    await step();
    assert.equal(await unread(ben), expected, what);
  }
  assert.equal((await as(ben).run(sql`select from public.messages where conversation_id = ${chat}`)).length, 1);
  assert.ok((await as(ada).run(sql`select from public.messages where conversation_id = ${chat}`)).length > 8);
});

test('a mention or "mark as unread" highlights a chat until it is read', async () => {
  const [ada, ben, cleo] = [await newPerson('Ada'), await newPerson('Ben'), await newPerson('Cleo')];
  const chat = await newGroup(ada, ben, cleo);
  await as(ada).run(sql`insert into public.messages (id, conversation_id, body, mentions)
    values (gen_random_uuid(), ${chat}, 'Ben?', ${[ben.id, ada.id]}::uuid[])`);
  await change(ben, chat, 'marked_unread = true');
  const marks = async (person: Person) => {
    const row = await rowOf(person, chat);
    return [row?.mentioned, row?.marked_unread];
  };
  assert.deepEqual(
    [await marks(ben), await marks(cleo), await marks(ada)],
    [
      [true, true],
      [false, false],
      [false, false],
    ],
  );
  await as(ben).run(sql`select public.mark_read_upto(${chat}, now())`);
  assert.deepEqual(await marks(ben), [false, false]);
});

test('what a user reads is reported to their other devices, also with read receipts off, and to nobody without any', async () => {
  const [ada, ben] = [await newPerson('Ada'), await newPerson('Ben', { read_receipts: false })];
  const chat = await newGroup(ada, ben);
  const readNext = async (alone: boolean) => {
    const at = await timeOf(await say(ada, chat));
    await as(ben).run(sql`select public.mark_read_upto(${chat}, ${at}, ${alone})`);
    const signals = (person: Person) =>
      as(person).value(sql`select count(*)::integer from public.chat_signals
        where (choices ->> 'last_read_at')::timestamptz = ${at}`);
    return [await signals(ben), await signals(ada)];
  };
  assert.deepEqual(await readNext(true), [0, 0]);
  assert.deepEqual(await readNext(false), [1, 0], 'another tab of the same browser');
  await newSession(ben);
  assert.deepEqual(await readNext(true), [1, 0]);
});

test('deleting a mention removes its highlight, unless there is another unread mention', async () => {
  const [ada, ben] = [await newPerson('Ada'), await newPerson('Ben')];
  const chat = await newGroup(ada, ben);
  const [first, second] = [randomUUID(), randomUUID()];
  for (const id of [first, second]) {
    await as(ada).run(sql`insert into public.messages (id, conversation_id, body, mentions)
      values (${id}, ${chat}, 'Ben?', ${[ben.id]}::uuid[])`);
  }
  await as(ada).run(sql`select public.delete_for_everyone(${second})`);
  assert.equal((await rowOf(ben, chat))?.mentioned, true);
  await as(ben).run(sql`select public.hide_messages(${[first]}::uuid[])`);
  assert.equal((await rowOf(ben, chat))?.mentioned, false);
});

test('delivered and read ticks wait for all members, except for those who joined later', async () => {
  const [ada, ben, cleo, late] = [
    await newPerson('Ada'),
    await newPerson('Ben'),
    await newPerson('Cleo'),
    await newPerson('Late'),
  ];
  const chat = await newGroup(ada, ben, cleo);
  const message = await say(ada, chat);
  const sent = Date.parse(await timeOf(message));
  const ticks = async () => {
    const row = await rowOf(ada, chat);
    return [row?.other_last_delivered_at, row?.other_last_read_at].map((time) => Date.parse(time!) >= sent);
  };
  assert.deepEqual(await ticks(), [false, false]);
  await as(ben).run('select public.mark_delivered()');
  await read(cleo, chat);
  assert.deepEqual(await ticks(), [true, false]);
  const info = async () =>
    Object.fromEntries(
      (await as(ada).run(sql`select * from public.message_info(${message})`)).map((row) => [
        row.user_id,
        [row.delivered, !!row.delivered_at, row.read, !!row.read_at],
      ]),
    );
  assert.deepEqual(await info(), { [ben.id]: [true, true, false, false], [cleo.id]: [true, true, true, true] });
  await as(ada).run(sql`select public.add_group_members(${chat}, ${[late.id]}::uuid[])`);
  await read(ben, chat);
  assert.deepEqual(await ticks(), [true, true]);
  assert.equal(Object.keys(await info()).length, 2, 'members who joined later never got the message');
  await as(ben).refused(sql`select * from public.message_info(${message})`);
});

test('users who hide their read receipts neither send nor see any', async () => {
  const [ada, ben] = [await newPerson('Ada'), await newPerson('Ben')];
  const chat = await chatOf(ada, ben);
  const mark = async (viewer: Person, person: Person) =>
    (
      await as(viewer).run(sql`select last_read_at from public.conversation_members
      where conversation_id = ${chat} and user_id = ${person.id}`)
    )[0]?.last_read_at;
  const general = (person: Person, on: boolean) =>
    as(person).run(sql`update public.profiles set read_receipts = ${on} where id = ${person.id}`);
  const forChat = (person: Person, mode: string | null) =>
    as(person).run(sql`select public.set_chat_receipts(${chat}, ${mode})`);
  await say(ada, chat);
  await read(ben, chat);
  for (const [what, step, shown] of [
    ['at first', async () => {}, true],
    ['Ben hides them everywhere', () => general(ben, false), false],
    ['but shows them here', () => forChat(ben, 'on'), true],
    ['Ada hides them here', () => forChat(ada, 'off'), false],
    ['Ada follows her general choice again', () => forChat(ada, null), true],
    ['Ben too, which is to hide them', () => forChat(ben, null), false],
  ] as const) {
    await step();
    assert.deepEqual([!!(await mark(ada, ben)), !!(await mark(ben, ada))], [shown, shown], what);
  }
  await say(ada, chat);
  await as(ben).run('select public.mark_delivered()');
  const version = () =>
    system(
      sql`select xmin::text from public.conversation_members where conversation_id = ${chat} and user_id = ${ben.id}`,
    );
  const unread = await version();
  await read(ben, chat);
  assert.deepEqual(await version(), unread, 'an update of the row would reveal the time through realtime');
  assert.equal(await mark(ada, ben), null);
  assert.equal((await rowOf(ada, chat))?.other_last_read_at, null);
  assert.equal((await rowOf(ben, chat))?.unread, 0, 'the user’s own phone still knows what was read');
  assert.ok((await detailsOf(ben, chat)).members.find((member) => member.id === ben.id)?.lastReadAt);
  await as(await newPerson()).refused(sql`select public.set_chat_receipts(${chat}, 'off')`);
});

test('members can change only their own settings of a chat', async () => {
  const [ada, ben, stranger] = [await newPerson('Ada'), await newPerson('Ben'), await newPerson('Stranger')];
  const chat = await newGroup(ada, ben);
  await change(
    ben,
    chat,
    "pinned_at = now(), muted_until = now(), archived = true, nickname = 'Benny', notif_sound = 'drum'",
  );
  for (const what of [
    "role = 'admin'",
    'restricted_until = null',
    'last_read_at = now()',
    'spoke = true',
    "receipts = 'off'",
    'joined_at = now()',
  ]) {
    await as(ben).refused(`update public.conversation_members set ${what} where conversation_id = '${chat}'`);
  }
  await as(ben).run(sql`update public.conversation_members set archived = true where conversation_id = ${chat}`);
  assert.deepEqual(
    await system(
      sql`select user_id, archived, nickname from public.conversation_members where conversation_id = ${chat} order by role`,
    ),
    [
      { user_id: ada.id, archived: false, nickname: '' },
      { user_id: ben.id, archived: true, nickname: 'Benny' },
    ],
  );
  for (const column of [
    ...['pinned_at', 'muted_until', 'marked_unread', 'archived', 'notif_sound', 'hidden', 'receipts', 'cleared_at'],
  ]) {
    await as(ada).refused(`select ${column} from public.conversation_members`);
  }
  for (const table of ['conversations', 'conversation_members', 'messages']) {
    await as(ben).refused(`delete from public.${table} where true`);
    await visitor.refused(`select id from public.${table}`);
    assert.deepEqual(await as(stranger).run(`select id from public.${table}`), []);
  }
  await as(ben).refused(sql`update public.conversations set title = 'Mine' where id = ${chat}`);
  await as(stranger).refused(
    sql`insert into public.conversation_members (conversation_id, user_id) values (${chat}, ${stranger.id})`,
  );
  assert.equal(await detailsOf(stranger, chat), null);
  for (const call of [
    'my_chats()',
    `chat_details('${chat}')`,
    `mark_read('${chat}')`,
    `start_direct_chat('${ada.id}')`,
  ]) {
    await visitor.refused(`select public.${call}`);
  }
});

test('a blocked person can go on as before, but none of it reaches the other person, not even after the block', async () => {
  const [ada, ben] = [await newPerson('Ada'), await newPerson('Ben')];
  const chat = await chatOf(ada, ben);
  const send = async (person: Person, kind: string, path?: string) => {
    const id = randomUUID();
    await as(person).run(sql`insert into public.messages (id, conversation_id, kind, body, media_path)
      values (${id}, ${chat}, ${kind}, 'Hello', ${path})`);
    return id;
  };
  const [insult, threat, kept] = [await say(ben, chat), await say(ben, chat), await say(ben, chat)];
  await as(ada).run(sql`select public.set_disappearing(${chat}, 86400)`);
  const [text, request, event] = [await say(ada, chat), await send(ada, 'pay'), await send(ada, 'event')];
  await as(ben).run(sql`select public.react(${text}, '👍')`);
  for (const one of [ada, ben]) await read(one, chat);
  const adaSees = async () => {
    const { mark, ...row } = (await rowOf(ada, chat)) as ChatRow & { mark: unknown };
    const tables = ['messages', 'message_reactions', 'poll_votes', 'pay_marks', 'message_pins', 'live_locations'].map(
      (name) => as(ada).run(`select * from public.${name} where conversation_id = '${chat}' order by ${name}::text`),
    );
    const changes = await as(ada).run(`select * from public.changed_messages('-infinity')`);
    return { row, tables: await Promise.all(tables), changes };
  };
  const before = await adaSees();
  const ticks = async () => {
    const ada_ = (await detailsOf(ben, chat)).members.find(({ id }) => id === ada.id);
    return [ada_?.lastReadAt, ada_?.lastDeliveredAt];
  };
  const lastTicks = await ticks();

  await as(ada).run(sql`select public.block_user(${ben.id})`);
  const file = `${chat}/${randomUUID()}.jpg`;
  await as(ben).run(
    sql`insert into storage.objects (bucket_id, name, owner_id) values ('chat-media', ${file}, ${ben.id})`,
  );
  const photo = await send(ben, 'image', file);
  const written = [photo, await say(ben, chat), await send(ben, 'poll'), await send(ben, 'location')];
  for (const call of [
    `edit_message('${insult}', 'I was kind')`,
    `edit_message('${written[1]}', 'Answer me')`,
    `delete_for_everyone('${threat}')`,
    `keep_message('${kept}', true)`,
    `pin_message('${text}', 86400)`,
    `pin_message('${written[1]}', 86400)`,
    `react('${event}', '👎')`,
    `vote_poll('${event}', '{0}')`,
    `mark_paid('${request}')`,
    `live_start('${written[3]}', '${'0'.repeat(64)}', 900)`,
    `schedule_message('${randomUUID()}', '${chat}', now(), 'Later', '{}', '{}', null)`,
    `set_advanced_privacy('${chat}', true)`,
    `set_disappearing('${chat}', 604800)`,
  ]) {
    await as(ben).run(`select public.${call}`);
  }
  await system('select private.send_due_messages()');
  assert.deepEqual(await adaSees(), before);
  assert.equal((await detailsOf(ada, chat)).advPrivacy, false, 'she can still export the chat');
  const his = await as(ben).run<{ id: string }>(sql`select id from public.messages where conversation_id = ${chat}`);
  assert.ok(written.every((id) => his.some((row) => row.id === id)) && !his.some(({ id }) => id === threat));
  assert.equal((await as(ben).run('select from public.message_reactions')).length, 2);
  assert.deepEqual([(await detailsOf(ada, chat)).canSend, (await detailsOf(ben, chat)).canSend], [false, true]);

  await assert.rejects(say(ada, chat), /cannot send/);
  for (const call of [`react('${text}', '👍')`, `set_disappearing('${chat}', 0)`, `vote_poll('${event}', '{0}')`]) {
    await as(ada).refused(`select public.${call}`);
  }
  await read(ada, chat);
  await as(ada).run('select public.mark_delivered()');
  for (const choice of [false, true]) {
    await as(ben).run(sql`update public.profiles set read_receipts = ${choice} where id = ${ben.id}`);
  }
  assert.deepEqual(await ticks(), lastTicks, 'he keeps one tick');

  await as(ada).run(sql`select public.unblock_user(${ben.id})`);
  assert.equal((await rowOf(ada, chat))?.last_body, 'disappear|Ben|604800', 'she learns what holds from now on');
  await read(ada, chat);
  const last = (await rowOf(ben, chat))!;
  assert.ok(Date.parse(last.other_last_read_at!) < Date.parse(last.last_at), 'the list shows one tick too');
  const news = await say(ben, chat);
  assert.equal((await rowOf(ada, chat))?.unread, 1);
  await read(ada, chat);
  const isRead = async (id: string) => {
    const [info] = await as(ben).run(sql`select read, delivered from public.message_info(${id})`);
    return [info?.read, info?.delivered];
  };
  assert.deepEqual(
    [await isRead(news), await isRead(photo), await isRead(insult)],
    [
      [true, true],
      [false, false],
      [true, true],
    ],
  );
  const hers = await as(ada).run<{ id: string }>(sql`select id from public.messages where conversation_id = ${chat}`);
  assert.ok(!hers.some(({ id }) => written.includes(id)));
});

test('sellers see customers only as a code, and messages in market chats cannot be deleted', async () => {
  const [buyer, seller] = [await newPerson('Buyer'), await newPerson('Seller')];
  await system(sql`update public.profiles set avatar_path = 'u/' || id || '/me.jpg' where id = ${buyer.id}`);
  const [made] = await system<{ id: string }>(
    sql`select private.open_chat('business', ${[buyer.id, seller.id]}::uuid[]) as id`,
  );
  const chat = made!.id;
  const message = await say(buyer, chat);
  await as(buyer).run(sql`select public.pin_message(${message}, 86400)`);
  const known = JSON.stringify([
    await rowOf(seller, chat),
    await detailsOf(seller, chat),
    await as(seller).run("select * from public.search_messages('Hello')"),
  ]);
  assert.match(known, /Client [0-9A-F]{6}/);
  for (const secret of ['Buyer', buyer.phone, 'me.jpg']) assert.ok(!known.includes(secret), secret);
  assert.equal((await rowOf(buyer, chat))?.other_name, 'Seller');
  await assert.rejects(change(buyer, chat, 'cleared_at = now()'), /kept/);
  await assert.rejects(change(seller, chat, 'hidden = true'), /kept/);
  await as(buyer).refused(sql`select public.hide_messages(${[message]}::uuid[])`, /cannot be deleted/);
  await as(buyer).refused(sql`select public.delete_for_everyone(${message})`, /cannot delete/);
  await as(buyer).refused(sql`select public.set_disappearing(${chat}, 86400)`);
  await as(buyer).run(sql`select public.edit_message(${message}, 'Corrected')`);
  await as(buyer).run(sql`select public.edit_message(${message}, 'Corrected again')`);
  assert.deepEqual(
    await system(sql`select body from private.message_versions where message_id = ${message} order by id`),
    [{ body: 'Hello' }, { body: 'Corrected' }],
  );
});

test('only members see who is typing, and only people who can write can send it', async () => {
  const [ada, ben, stranger] = [await newPerson('Ada'), await newPerson('Ben'), await newPerson('Stranger')];
  const chat = await chatOf(ada, ben);
  const topic = (name: string) => sql`select set_config('realtime.topic', ${name}, true)`;
  const type = sql`insert into realtime.messages (topic, extension) values ('x', 'broadcast')`;
  const hears = async (person: Person) => {
    await system(sql`insert into realtime.messages (topic, extension, event) values ('x', 'broadcast', ${chat})`);
    return (
      (await as(person).run(`${topic(`chat:${chat}`)}; select from realtime.messages where event = '${chat}'`)).length >
      0
    );
  };
  assert.deepEqual([await hears(ada), await hears(ben), await hears(stranger)], [true, true, false]);
  await as(ben).probe(`${topic(`chat:${chat}`)}; ${type}`);
  await as(stranger).refused(`${topic(`chat:${chat}`)}; ${type}`);
  await as(ben).refused(`${topic('chat:everybody')}; ${type}`);
  await as(ada).run(sql`select public.block_user(${ben.id})`);
  await as(ben).refused(`${topic(`chat:${chat}`)}; ${type}`);
});
