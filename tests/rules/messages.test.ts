/*
 * Runs the messaging rules of the database through its tables and SQL functions, each time as a
 * particular user, and compares rows, return values and PostgreSQL error codes. Tests create their
 * own people and chats, then act through direct inserts or function calls and look at the result
 * through the eyes of one person at a time. System access is kept for what users cannot do:
 * backdating rows, running the timed jobs and inspecting private tables. Within a test the order
 * of steps matters, since later assertions build on the state that earlier ones left behind.
 */
import assert from 'node:assert/strict';
import { createHash, randomUUID } from 'node:crypto';
import { test } from 'node:test';
import { as, newGroup, newPerson, newSession, type Person, say, service, sql, system, visitor } from './harness';

/** Sends a message with these columns, like the app does. */
async function send(person: Person, chat: string, columns: Record<string, unknown> = {}): Promise<string> {
  // The given columns are spread last, so a caller can override the id or body. The duplicate test
  // relies on this to send one id twice.
  const row = { id: randomUUID(), conversation_id: chat, body: 'Hello', ...columns };
  // The same names go into the insert and the select, so a column that is not given gets its table
  // default. Selecting the whole record would instead insert null for it. Names are pasted in as
  // plain SQL, so they must be valid unquoted column names.
  const names = Object.keys(row).join(', ');
  await as(person).run(`insert into public.messages (${names})
    select ${names} from jsonb_populate_record(null::public.messages, ${sql`${row}`})`);
  return row.id;
}
/**
 * The query runs with the rights of this person, so a message they may not see gives an empty
 * list, just like one that does not exist.
 */
const read = (person: Person, message: string) =>
  as(person).run(sql`select * from public.messages where id = ${message}`);
const seenBy = async (person: Person, message: string) => (await read(person, message)).length > 0;
/**
 * Moves a message into the past, so that time limits can be tested without waiting. The time is
 * PostgreSQL interval text, such as '16 minutes'.
 */
async function age(message: string, time: string) {
  // The cleared_at of all members goes back to 2020 too, so that the backdated message still lies
  // after it.
  await system(`update public.conversation_members set cleared_at = '2020-01-01' where conversation_id =
    (select conversation_id from public.messages where id = '${message}')`);
  // Truncating keeps the time in whole milliseconds, the form that the test with parallel senders
  // demands of message times.
  await system(
    `update public.messages set created_at = date_trunc('milliseconds', now() - interval '${time}') where id = '${message}'`,
  );
}
const chatOf = (one: Person, other: Person) => as(one).value<string>(sql`select public.start_direct_chat(${other.id})`);
/**
 * The text is pasted after "select public." as it is, so arguments must already be quoted. Callers
 * whose values contain quotes, such as JSON, build the text with the sql tag.
 */
const call = (person: Person, what: string) => as(person).run(`select public.${what}`);
/**
 * The accounts are created in parallel, but Promise.all returns them in the order of the names,
 * which the destructuring in the tests depends on.
 */
const people = (...names: string[]) => Promise.all(names.map((name) => newPerson(name)));

test('the database refuses every message that its sender is not allowed to send', async () => {
  const [owner, member, stranger, gone, quiet] = (await people('Owner', 'Member', 'Stranger', 'Gone', 'Quiet')) as [
    Person,
    Person,
    Person,
    Person,
    Person,
  ];
  const chat = await newGroup(owner, member, gone, quiet);
  // Stranger shares this second group with Owner but was never in the first one. Its id also
  // serves as a folder that Member may not use.
  const elsewhere = await newGroup(owner, stranger);
  const file = (of: string) => `${of}/${randomUUID()}.jpg`;
  // Gone and Quiet both start as members, so the refusals below cover three separate situations:
  // never a member, removed, and still a member but restricted.
  await call(owner, `remove_group_member('${chat}', '${gone.id}')`);
  await call(owner, `restrict_group_member('${chat}', '${quiet.id}', 3600)`);
  // This accepted image shows that Member may send media from the chat's own folder, so the
  // refused paths further down fail because of the path alone.
  await send(member, chat, { kind: 'image', media_path: file(chat) });
  // The first three cases vary the person and send a plain text. The others use a member who may
  // send, and vary one thing that clients may not choose: a reserved kind, another sender, or a
  // time.
  for (const [who, columns] of [
    [stranger, {}],
    [gone, {}],
    [quiet, {}],
    [member, { kind: 'system', body: 'removed|Ada|Ben' }],
    [member, { kind: 'call' }],
    [member, { kind: 'official' }],
    [member, { kind: 'money', body: '{"pid": "p", "amount": 50000}' }],
    [member, { kind: 'deleted' }],
    [member, { sender_id: owner.id }],
    [member, { created_at: '2020-01-01' }],
    [member, { expires_at: '2999-01-01' }],
  ] as const) {
    // 42501 is PostgreSQL's insufficient_privilege. Checking the code keeps an unrelated error,
    // such as a misspelled column, from passing as a refusal.
    await assert.rejects(send(who, chat, columns), { code: '42501' }, JSON.stringify([who.name, columns]));
  }
  // The sender has the right to send here, so these fail as 23514, a check violation. The paths
  // point to another chat's folder, climb out of the own folder, and name no folder at all.
  for (const path of [file(elsewhere), `${chat}/../x.jpg`, 'x.jpg']) {
    await assert.rejects(send(member, chat, { kind: 'image', media_path: path }), { code: '23514' }, path);
  }
  await visitor.refused(sql`insert into public.messages (id, conversation_id) values (${randomUUID()}, ${chat})`);

  await call(owner, `set_group_permission('${chat}', 'media', 'admins')`);
  await call(owner, `set_group_permission('${chat}', 'polls', 'admins')`);
  // Between them, the two settings above must cover these four kinds. The sticker has a file here,
  // which matters for the emoji sticker below.
  for (const columns of [
    { kind: 'voice' },
    { kind: 'sticker', media_path: file(chat) },
    { kind: 'poll' },
    { kind: 'event' },
  ]) {
    // The same columns are tried by Member and then by Owner. The second send proves that the role
    // caused the refusal, not the row.
    await assert.rejects(send(member, chat, columns), /cannot send/, JSON.stringify(columns));
    await send(owner, chat, columns);
  }
  // A sticker that is just an emoji has no media_path, so it still goes through while media is
  // reserved for admins.
  await send(member, chat, { kind: 'sticker', body: 'e:👍' });
  await call(owner, `set_admins_only('${chat}', true)`);
  await assert.rejects(send(member, chat), /cannot send/);
  // A restriction of 0 lifts the earlier one. Quiet, refused at the start, can then write as an
  // admin although the chat is closed to ordinary members.
  await call(owner, `restrict_group_member('${chat}', '${quiet.id}', 0)`);
  await call(owner, `make_group_admin('${chat}', '${quiet.id}')`);
  await send(quiet, chat);
});

test('fields that only the backend may set are removed from messages', async () => {
  const [ada, ben] = (await people('Ada', 'Ben')) as [Person, Person];
  // Sends three meta keys at once and returns what was stored, so the two kinds of chat can be
  // compared with identical input.
  const metaOf = async (chat: string) =>
    (await read(ada, await send(ada, chat, { meta: { auto: 'order', urgent: true, silent: true } })))[0]?.meta;
  // In a direct chat only "auto" is dropped. In the group below "urgent" goes as well, which
  // leaves just "silent".
  assert.deepEqual(await metaOf(await chatOf(ada, ben)), { urgent: true, silent: true });
  assert.deepEqual(
    await metaOf(await newGroup(ada, ben)),
    { silent: true },
    'nobody can notify a whole group that has muted the chat',
  );
});

test('message times in a chat are unique, increasing and in whole milliseconds, also with many parallel senders', async () => {
  const writers = await people('Ada', 'Ben', 'Cleo', 'Dan');
  const chat = await newGroup(writers[0]!, ...writers.slice(1));
  await Promise.all(
    Array.from({ length: 80 }, async (_, turn) => {
      // The 80 sends are started together, and turn % 4 gives each of the four writers 20 of them,
      // so messages of the same and of different senders overlap.
      await send(writers[turn % 4]!, chat);
      // Turns 0, 3, 6 up to 78 also mark the chat as read for the next writer. These 27 calls race
      // with the sends and would expose a counter that loses updates.
      if (turn % 3 === 0) await call(writers[(turn + 1) % 4]!, `mark_read('${chat}')`);
    }),
  );
  // The expected 81 is the 80 sends plus one row that the loop did not write. As many distinct
  // times as messages means that no two share a time.
  const [order] = await system(sql`select count(*)::integer as messages, count(distinct created_at)::integer as times,
    bool_and(created_at = date_trunc('milliseconds', created_at)) as whole from public.messages where conversation_id = ${chat}`);
  assert.deepEqual(order, { messages: 81, times: 81, whole: true });
  // After parallel writes the stored unread counter must still equal a fresh count.
  const counts = await system<{ kept: number; counted: number }>(sql`
    select (h.counted - r.seen)::integer as kept, (select count(*)::integer from public.messages m where m.conversation_id = ${chat}
      and m.kind = 'text' and m.sender_id <> r.user_id and m.created_at > r.read_at) as counted
    from private.read_points r join private.chat_heads h using (conversation_id) where conversation_id = ${chat}`);
  // Without this check an empty result would skip the loop below and let the test pass without
  // comparing anything.
  assert.equal(counts.length, 4);
  for (const { kept, counted } of counts) assert.equal(kept, counted);
});

test('sending a stored message again reports a duplicate, even if its sender has been removed since', async () => {
  const [ada, ben] = (await people('Ada', 'Ben')) as [Person, Person];
  // Ben creates the group, so that he has the right to remove Ada later.
  const chat = await newGroup(ben, ada);
  const id = await say(ada, chat);
  // 23505 is PostgreSQL's unique_violation, which tells a client that repeats a send that the
  // message has already arrived.
  await assert.rejects(send(ada, chat, { id }), { code: '23505' });
  await call(ben, `remove_group_member('${chat}', '${ada.id}')`);
  // The repeated id must still report a duplicate here, not missing rights, or the client would
  // show a stored message as failed. The fresh id on the next line gets 42501, which proves that
  // the removal took effect.
  await assert.rejects(send(ada, chat, { id }), { code: '23505' });
  await assert.rejects(send(ada, chat), { code: '42501' });
});

test('the sender can edit a text for fifteen minutes', async () => {
  const [ada, ben] = (await people('Ada', 'Ben')) as [Person, Person];
  const chat = await chatOf(ada, ben);
  const [fresh, old, locked, poll] = [
    await say(ada, chat),
    await say(ada, chat),
    await say(ada, chat, 'e2e1:abc'),
    await send(ada, chat, { kind: 'poll' }),
  ];
  // One minute past the limit is enough. The other three messages keep their real times, so age
  // cannot be the reason for their refusals.
  await age(old, '16 minutes');
  const edit = (person: Person, message: string, text = 'New') => call(person, `edit_message('${message}', '${text}')`);
  await edit(ada, fresh);
  // An encrypted text may be replaced by another encrypted one. The list below tries the same
  // message with the plain default text, and that is refused.
  await edit(ada, locked, 'e2e1:def');
  assert.deepEqual(
    (await read(ben, fresh)).map((row) => [row.body, !!row.edited_at]),
    [['New', true]],
  );
  // One reason per case: someone else's message, too old, plain text in place of an encrypted one,
  // not a text, and an unknown id.
  for (const [who, message] of [
    [ben, fresh],
    [ada, old],
    [ada, locked],
    [ada, poll],
    [ada, randomUUID()],
  ] as const) {
    await assert.rejects(edit(who, message), /cannot edit|no such message/);
  }
  // The suspension goes by phone number. Ada edited this message successfully above, so the
  // suspension is the only thing that has changed for her.
  await system(sql`insert into private.suspensions (phone) values (${ada.phone})`);
  await assert.rejects(edit(ada, fresh, 'Let me in'), /suspended/);
});

test('deleting for everyone clears the message and deletes its reactions and votes', async () => {
  const [admin, ada, ben] = (await people('Admin', 'Ada', 'Ben')) as [Person, Person, Person];
  const chat = await newGroup(admin, ada, ben);
  const path = `${chat}/${randomUUID()}.jpg`;
  // The path and meta are filled in so that the assertion after the deletion can tell cleared
  // columns from ones that were empty all along.
  const photo = await send(ada, chat, { kind: 'image', media_path: path, meta: { size: 1 } });
  await call(ben, `react('${photo}', '👍')`);
  await call(ben, `pin_message('${photo}', 86400)`);
  // Ben is a member but neither the sender nor an admin. The attempt comes before the real
  // deletion, while there is still something to delete.
  await assert.rejects(call(ben, `delete_for_everyone('${photo}')`), /cannot delete/);
  await call(ada, `delete_for_everyone('${photo}')`);
  // The row itself survives as an empty marker of kind 'deleted', which other members can still
  // read.
  const [row] = await read(ben, photo);
  assert.deepEqual(
    [row?.kind, row?.body, row?.media_path, row?.meta, !!row?.deleted_at],
    ['deleted', '', null, {}, true],
  );
  // No filter is needed, because Ben belongs to no other chat. Any row found here would be left
  // over from the photo.
  assert.deepEqual(
    await as(ben).run(
      'select message_id from public.message_reactions union all select message_id from public.message_pins',
    ),
    [],
  );
  // For these functions a deleted message counts as missing, even for its sender, so nothing can
  // be attached to the marker afterwards.
  for (const call_ of [`react('${photo}', '👍')`, `edit_message('${photo}', 'x')`, `keep_message('${photo}', true)`]) {
    await assert.rejects(call(ada, call_), /no such message/);
  }
  const old = await say(ada, chat);
  // At 49 hours the sender's own right to delete has ended, while an admin's has not. The admin's
  // deletion leaves byAdmin in meta, so readers can tell the two apart.
  await age(old, '49 hours');
  await assert.rejects(call(ada, `delete_for_everyone('${old}')`), /cannot delete/);
  await call(admin, `delete_for_everyone('${old}')`);
  assert.deepEqual((await read(ada, old))[0]?.meta, { byAdmin: true });
  const mine = await say(admin, chat);
  // The braces form a PostgreSQL array with one id. Hiding works on messages of others too, and
  // affects just the person who hides.
  await call(ada, `hide_messages('{${mine}}')`);
  assert.deepEqual([await seenBy(ada, mine), await seenBy(ben, mine)], [false, true]);
});

test('disappearing messages are deleted on time, unless a member keeps them', async () => {
  const [ada, ben, cleo] = (await people('Ada', 'Ben', 'Cleo')) as [Person, Person, Person];
  const chat = await newGroup(ada, ben, cleo);
  await assert.rejects(call(ben, `set_disappearing('${chat}', 86400)`), { code: '42501' });
  await call(ada, `set_disappearing('${chat}', 86400)`);
  const [gone, kept] = [await say(ada, chat), await say(ada, chat)];
  // The empty default lets a missing row reach the assertion, where the times become NaN and the
  // comparison fails, instead of crashing in the destructuring.
  const [{ expires_at, created_at } = {}] = await read(ben, gone);
  // The setting is in seconds: 86,400 of them are 86,400,000 milliseconds, counted from the
  // creation time of the message.
  assert.equal(Date.parse(String(expires_at)) - Date.parse(String(created_at)), 86_400_000);
  await call(ben, `keep_message('${kept}', true)`);
  // Cleo neither sent the message nor kept it, so she cannot undo Ben's choice. Further down Ada,
  // the sender, can.
  await assert.rejects(call(cleo, `keep_message('${kept}', false)`), { code: '42501' });
  // Only the expiry time is changed here and no job has run yet, so the next assertion tests
  // visibility alone.
  await system(sql`update public.messages set expires_at = now() - interval '1 second' where id = ${gone}`);
  assert.equal(await seenBy(ben, gone), false, 'hidden on time, even before the message is deleted');
  await system('select private.remove_expired()');
  // Read with system access, because a user's view could not show whether the expired row is
  // really gone or merely hidden.
  assert.deepEqual(
    await system(sql`select id from public.messages where conversation_id = ${chat} and kind = 'text'`),
    [{ id: kept }],
  );
  // Ada sent two texts that Ben has not read. Deleting one must lower his count to 1, or the chat
  // would show an unread message that nobody can open.
  assert.equal((await as(ben).run('select unread from public.my_chats()'))[0]?.unread, 1);
  await call(ada, `keep_message('${kept}', false)`);
  // Once the message is no longer kept it needs an expiry time again, otherwise it would stay
  // forever.
  assert.ok((await read(ben, kept))[0]?.expires_at);
  const once = await send(ada, chat, { kind: 'image', view_once: true });
  await assert.rejects(call(ben, `keep_message('${once}', true)`), { code: '42501' });
});

test('only members can read and write reactions, votes, payment marks and locations', async () => {
  const [ada, ben, stranger] = (await people('Ada', 'Ben', 'Stranger')) as [Person, Person, Person];
  const chat = await newGroup(ada, ben);
  // Ada sends all five, so Ben is the other member in every case below. This matters for payments
  // and view-once images, where sender and receiver have different rights.
  const [text, poll, pay, once, place] = [
    await say(ada, chat),
    await send(ada, chat, { kind: 'poll' }),
    await send(ada, chat, { kind: 'pay' }),
    await send(ada, chat, { kind: 'image', view_once: true }),
    await send(ada, chat, { kind: 'location' }),
  ];
  // Starting a live location hands over just the hex hash. The test of live locations shows the
  // plain token being used later for writing.
  const hash = createHash('sha256').update('token').digest('hex');
  // Returns the first column of the first row, or undefined if the call gives no rows.
  const one = async (person: Person, what: string) => Object.values((await call(person, what))[0] ?? {})[0];
  await call(ben, `fetch_view_once('${once}')`);
  const opens = 'select user_id from public.view_once_opens';
  // Fetching already creates a record that the sender can see, but Ben cannot see it yet. After he
  // has opened the image, the table loop below expects him to find it as well.
  assert.deepEqual([await as(ada).run(opens), await as(ben).run(opens)], [[{ user_id: ben.id }], []]);
  // The repetitions are intended. The second reaction and the second vote replace the first, and
  // the second payment mark changes nothing, so the loop below expects a single row for each.
  await call(ben, `react('${text}', '👍')`);
  await call(ben, `react('${text}', '🙏')`);
  await call(ben, `vote_poll('${poll}', '{0,2}')`);
  await call(ben, `vote_poll('${poll}', '{1}')`);
  await call(ben, `mark_paid('${pay}')`);
  await call(ben, `mark_paid('${pay}')`);
  await call(ben, `pin_message('${text}', 604800)`);
  await call(ada, `live_start('${place}', '${hash}', 900)`);
  // The calls run in this order: the first opening, a retry in the same session, the same person
  // in a new session, and finally the sender.
  assert.deepEqual(
    [
      await one(ben, `open_view_once('${once}')`),
      await one(ben, `open_view_once('${once}')`),
      await one({ ...ben, session: await newSession(ben) }, `open_view_once('${once}')`),
      await one(ada, `open_view_once('${once}')`),
    ],
    [true, true, false, false],
    'a retry works, because the first response may have been lost, but only on the same device',
  );
  // Moving seen_at back by 61 seconds ends the time for retries, so the session that got true
  // twice now gets false.
  await system(
    sql`update public.view_once_opens set seen_at = now() - interval '61 seconds' where message_id = ${once}`,
  );
  assert.equal(await one(ben, `open_view_once('${once}')`), false);
  // The insert names no user, although user_id is part of the conflict target, so the database
  // fills it in.
  await as(ben).run(sql`insert into public.message_stars (message_id, conversation_id) values (${text}, ${chat})
    on conflict (user_id, message_id) do nothing`);
  // The columns listed for a table are also the ones selected from it, so every entry states
  // exactly what Ben must find there, and that it is one row.
  for (const [table, expected] of [
    ['message_reactions', { message_id: text, user_id: ben.id, emoji: '🙏' }],
    ['poll_votes', { message_id: poll, user_id: ben.id, options: [1] }],
    ['pay_marks', { message_id: pay, paid_by: ben.id, reference: '' }],
    ['message_pins', { message_id: text }],
    ['live_locations', { message_id: place, user_id: ada.id, stopped: false }],
    ['view_once_opens', { message_id: once, user_id: ben.id }],
    ['message_stars', { message_id: text }],
  ] as const) {
    const rows = await as(ben).run(`select ${Object.keys(expected).join(', ')} from public.${table}`);
    assert.deepEqual(rows, [expected], table);
    // A select without columns still returns one empty object per row, which is enough for
    // counting. Stars are personal, so Ada must not see Ben's.
    assert.equal((await as(ada).run(`select from public.${table}`)).length, table === 'message_stars' ? 0 : 1, table);
    assert.deepEqual(await as(stranger).run(`select * from public.${table}`), [], table);
    await visitor.refused(`select * from public.${table}`);
    // Even an update that changes nothing must be refused, because these rows may only change
    // through the functions. Stars are left out of the delete check below, since users delete
    // those directly.
    await as(ben).refused(`update public.${table} set message_id = message_id where true`);
    if (table !== 'message_stars') await as(ben).refused(`delete from public.${table} where true`);
  }
  // Each call breaks one rule: not a member, paying one's own request, voting on a text, an
  // unsupported pin duration, sharing from someone else's message, or a duration that is too long.
  // The pattern accepts several texts, so only the refusal is tested, not its exact reason.
  for (const [who, what] of [
    [stranger, `react('${text}', '👍')`],
    [stranger, `vote_poll('${poll}', '{0}')`],
    [stranger, `fetch_view_once('${once}')`],
    [stranger, `open_view_once('${once}')`],
    [stranger, `pin_message('${text}', 86400)`],
    [ada, `mark_paid('${pay}')`],
    [ben, `vote_poll('${text}', '{0}')`],
    [ben, `pin_message('${text}', 5)`],
    [ben, `live_start('${place}', '${hash}', 900)`],
    [ada, `live_start('${place}', '${hash}', 28801)`],
  ] as const) {
    await assert.rejects(call(who, what), /no such message|not allowed|not a poll|cannot pin/, `${who.name}: ${what}`);
  }
  // The stranger belongs to this group, so the second pair below combines a chat they may use with
  // a message from another chat. The third uses an id that no message has.
  const elsewhere = await newGroup(stranger);
  for (const [message, where] of [
    [text, chat],
    [text, elsewhere],
    [randomUUID(), elsewhere],
  ]) {
    await as(stranger).refused(
      sql`insert into public.message_stars (message_id, conversation_id) values (${message}, ${where})`,
    );
  }
  // An empty emoji and an empty list of options are how a reaction and a vote are taken back. The
  // rows must disappear, not stay behind empty.
  await call(ben, `react('${text}', '')`);
  await call(ben, `vote_poll('${poll}', '{}')`);
  await call(ben, `unpin_message('${text}')`);
  assert.deepEqual(
    await as(
      ben,
    ).run(`select message_id from public.message_reactions union all select message_id from public.poll_votes
    union all select message_id from public.message_pins`),
    [],
  );
});

test('a live location is updated with its token and ends when the sender stops, leaves or is removed', async () => {
  // Every ending gets the same four arguments and uses those it needs. The one from the phone runs
  // without a login and proves its right with the plain token.
  const endings: [string, (sharer: Person, other: Person, chat: string, place: string) => Promise<unknown>][] = [
    ['stopped', (sharer, _, __, place) => call(sharer, `live_stop('${place}')`)],
    ['stopped by the phone', (_, __, ___, place) => visitor.run(`select public.live_stop('${place}', 'token')`)],
    ['deleted', (sharer, _, __, place) => call(sharer, `delete_for_everyone('${place}')`)],
    [
      'cleared with the chat',
      (sharer, _, chat) =>
        as(sharer).run(`update public.conversation_members set cleared_at = now()
          where conversation_id = '${chat}' and user_id = '${sharer.id}'`),
    ],
    ['blocked', (sharer, other) => call(other, `block_user('${sharer.id}')`)],
    ['suspended', (sharer) => system(sql`insert into private.suspensions (phone) values (${sharer.phone})`)],
  ];
  const hash = createHash('sha256').update('token').digest('hex');
  for (const [what, end] of endings) {
    // Each round needs new people, because a block or a suspension would carry over to the next
    // one, and the unfiltered selects below expect a single location.
    const [ada, ben] = (await people('Ada', 'Ben')) as [Person, Person];
    const chat = await chatOf(ada, ben);
    const place = await send(ada, chat, { kind: 'location' });
    const start = () => call(ada, `live_start('${place}', '${hash}', 900)`);
    // Writing happens without a login, so the token is the only proof. A wrong one gives false and
    // not an error.
    const write = (token: string) => visitor.value<boolean>(`select public.live_write('${place}', '${token}', 'abc')`);
    await start();
    assert.deepEqual([await write('token'), await write('other')], [true, false]);
    assert.equal((await as(ben).run('select enc from public.live_locations'))[0]?.enc, 'abc');
    await end(ada, ben, chat, place);
    // Ben must still see the row, marked as stopped. If it just vanished, this would compare
    // undefined with true and fail.
    assert.equal((await as(ben).run('select stopped from public.live_locations'))[0]?.stopped, true, what);
    assert.equal(await write('token'), false, what);
    // Depending on the ending, the late start may be refused or pass without effect, so its
    // outcome is ignored. What counts is that the token does not work again.
    await start().catch(() => {});
    assert.equal(await write('token'), false, `${what}, then started again by a late retry`);
  }
  // These two endings need a group, created by Ben so that he can remove Ada.
  for (const goes of ['leaves', 'is removed']) {
    const [ada, ben] = (await people('Ada', 'Ben')) as [Person, Person];
    const chat = await newGroup(ben, ada);
    const place = await send(ada, chat, { kind: 'location' });
    await call(ada, `live_start('${place}', '${hash}', 900)`);
    if (goes === 'leaves') await call(ada, `leave_group('${chat}')`);
    else await call(ben, `remove_group_member('${chat}', '${ada.id}')`);
    assert.equal((await as(ben).run('select stopped from public.live_locations'))[0]?.stopped, true, goes);
  }
});

test('a scheduled text is sent on time if its sender is still allowed to send, and is kept otherwise', async () => {
  const [ada, ben] = (await people('Ada', 'Ben')) as [Person, Person];
  const chat = await newGroup(ben, ada);
  // The time is an SQL expression and not a value, so now() is evaluated by the database and the
  // message is due at once.
  const plan = async (at = 'now()') => {
    const id = randomUUID();
    await as(ada).run(
      `select public.schedule_message('${id}', '${chat}', ${at}, 'Later', '{"auto": true}', '{}', null)`,
    );
    return id;
  };
  const [due, later, dropped] = [await plan(), await plan("now() + interval '1 day'"), await plan()];
  // Ben created the group, yet even he must not see what others have planned.
  assert.deepEqual(await as(ben).run('select * from public.scheduled_messages'), []);
  const cancel = (person: Person, id: string) => as(person).value(`select public.cancel_scheduled('${id}')`);
  // Cancelling answers with a boolean. Ben tries first, while the message still exists, so his
  // false means a lack of rights and not a missing row.
  assert.deepEqual([await cancel(ben, dropped), await cancel(ada, dropped)], [false, true]);
  await system('select private.send_due_messages()');
  // The message is stored under the id that it was planned with. The "auto" key from the plan is
  // gone, as it is for messages sent directly.
  assert.deepEqual(
    (await read(ben, due)).map((row) => [row.sender_id, row.body, row.meta]),
    [[ada.id, 'Later', {}]],
  );
  // A message that has been sent can no longer be cancelled, the one for tomorrow is still
  // waiting, and the cancelled one was never sent.
  assert.deepEqual(
    [await cancel(ada, due), await seenBy(ben, later), await seenBy(ben, dropped)],
    [false, false, false],
  );
  // This has to be planned before the chat is closed to ordinary members, because planning is
  // refused afterwards, as shown below.
  const refused = await plan();
  await call(ben, `set_admins_only('${chat}', true)`);
  await system('select private.send_due_messages()');
  await assert.rejects(call(ada, `send_scheduled_now('${refused}')`), /cannot send/);
  await assert.rejects(plan(), { code: '42501' });
  // Neither the job nor the failed manual attempt may lose the text. Sorting by send_at puts the
  // one that was due now before the one for tomorrow.
  assert.deepEqual(
    (await as(ada).run('select id from public.scheduled_messages order by send_at')).map((row) => row.id),
    [refused, later],
  );
  await call(ben, `set_admins_only('${chat}', false)`);
  await call(ada, `send_scheduled_now('${refused}')`);
  assert.equal(await seenBy(ben, refused), true);
});

test('a device that was off hears what was edited or deleted meanwhile, but only of messages that its user can see', async () => {
  const [ada, ben, cleo] = (await people('Ada', 'Ben', 'Cleo')) as [Person, Person, Person];
  const chat = await newGroup(ada, ben);
  const [edited, deleted, hidden] = [await say(ada, chat), await say(ada, chat), await say(ada, chat)];
  // This message is neither edited nor deleted, so it must be absent from every list of changes.
  await say(ada, chat);
  await call(ben, `hide_messages('{${hidden}}')`);
  // '-infinity' lies before every timestamp, which makes the default ask for all changes.
  const changes = (person: Person, since = '-infinity') =>
    as(person).run(`select id, is_deleted from public.changed_messages('${since}')`);
  await call(ada, `edit_message('${edited}', 'New')`);
  // The time comes from the database clock, after the first edit and before the deletion. As text
  // it keeps its microseconds, which a JavaScript date would cut off.
  const [{ now } = { now: '' }] = await system<{ now: string }>('select clock_timestamp()::text as now');
  await call(ada, `delete_for_everyone('${deleted}')`);
  await call(ada, `edit_message('${hidden}', 'New')`);
  const [edit, deletion] = [
    { id: edited, is_deleted: false },
    { id: deleted, is_deleted: true },
  ];
  // The edit of the hidden message is missing for Ben although it happened last. With the later
  // starting time, the first edit drops out as well.
  assert.deepEqual([await changes(ben), await changes(ben, now)], [[edit, deletion], [deletion]]);
  await call(ada, `add_group_members('${chat}', '{${cleo.id}}')`);
  assert.deepEqual(await changes(cleo), [], 'she joined later');
  await call(ada, `remove_group_member('${chat}', '${ben.id}')`);
  assert.deepEqual(await changes(ben), []);
  await visitor.refused("select public.changed_messages('-infinity')");
});

test('in a larger group, each member gets an encrypted text with only their own key, whichever way it comes', async () => {
  const crowd = await people(...Array.from({ length: 10 }, (_, i) => `Member ${i}`));
  const [ada, ben, cleo] = crowd as [Person, Person, Person];
  const chat = await newGroup(ada, ...crowd.slice(1));
  const keyOf = ({ id }: Person, text: string) => [`${id}`.slice(0, 8), text, `${text} sealed`];
  // Builds the encrypted body with one key per reader under k. The bodies are compared as strings,
  // so the order of the properties matters.
  const locked = (text: string, readers: Person[]) => {
    const k = Object.fromEntries(readers.map((reader) => [reader.id, keyOf(reader, text)]));
    return `e2e1:${JSON.stringify({ v: 1, s: 'ada', n: 'n', c: text, k })}`;
  };
  const ways = async (person: Person, id: string) => {
    // The three queries are started here and awaited further down, so these names hold promises
    // and not rows.
    const [page, kinds, list] = [`messages('${chat}')`, `recent_by_kind('{text}')`, 'my_chats()'].map((source) =>
      as(person).run(`select * from public.${source}`),
    );
    // All tokens and queued pushes are removed first. The next push_take can then return nothing
    // but this message for this person.
    await system(sql`delete from private.push_tokens`);
    await call(person, `register_push_token('phone', '{message}')`);
    await system('delete from private.push_queue');
    await system(sql`insert into private.push_queue (message_id) values (${id})`);
    const pushes = await service.value<{ note: { data: { body?: string } } }[]>('select public.push_take()');
    return [
      (await page!).find((row) => row.id === id)?.body,
      (await kinds!).find((row) => row.id === id)?.body,
      (await list!).find((row) => row.last_id === id)?.last_body,
      pushes[0]?.note.data.body,
    ];
  };
  const expectAll = async (id: string, text: string) => {
    for (const reader of [ben, cleo]) {
      // Cleo has no key, so she gets the same body with an empty k. For her the push is missing
      // entirely.
      const own = locked(text, reader === cleo ? [] : [reader]);
      // A push without a key would be of no use.
      assert.deepEqual(await ways(reader, id), [own, own, own, reader === cleo ? undefined : own]);
    }
    // The live feed sends this row to everybody.
    assert.equal((await read(ben, id))[0]?.body, locked(text, []).replace(',"k":{}', ''));
    // The function returns the inside of the k object and not the object itself, hence the slice
    // that removes the outer braces. Cleo can read the message but has no key and gets an empty
    // text, while an outsider gets no entry at all.
    const keys = (person: Person) => as(person).value(`select public.message_keys('{${id}}')`);
    assert.deepEqual(await keys(ben), { [id]: JSON.stringify({ [ben.id]: keyOf(ben, text) }).slice(1, -1) });
    assert.deepEqual([await keys(cleo), await keys(await newPerson())], [{ [id]: '' }, {}]);
  };
  // Cleo is left out on purpose, to cover a member for whom the sender had no key.
  const all = crowd.filter((person) => person !== cleo);
  const id = await send(ada, chat, { body: locked('first', all) });
  await expectAll(id, 'first');
  // The keys contain the text, so a key left over from 'first' would make the second round fail.
  await call(ada, sql`edit_message(${id}, ${locked('second', all)})`);
  await expectAll(id, 'second');

  const later = randomUUID();
  await call(ada, sql`schedule_message(${later}, ${chat}, now(), ${locked('third', all)}, '{}', '{}', null)`);
  const planned = await as(ada).run('select body from public.scheduled_messages');
  // Even the author gets just her own key back from a planned message, although she handed in
  // those of all readers.
  assert.deepEqual(planned, [{ body: locked('third', [ada]) }]);
  // A message that reuses the id of another one must not replace its keys.
  await call(ben, sql`schedule_message(${id}, ${chat}, now(), ${locked('fourth', [ada])}, '{}', '{}', null)`);
  // Two planned messages are due: Ada's and Ben's, which reuses an existing id. The second must
  // neither stop the first nor touch the message that owns the id.
  await system('select private.send_due_messages()');
  await expectAll(later, 'third');
  assert.equal(
    (await as(ben).run(`select * from public.messages('${chat}') where id = '${id}'`))[0]?.body,
    locked('second', [ben]),
  );

  await call(ada, `delete_for_everyone('${id}')`);
  // Once the message is deleted, its keys must go too. The select has no columns, so an empty list
  // means that there are no rows.
  assert.deepEqual(await system(sql`select from private.message_keys where message_id = ${id}`), []);
});

test('search and media lists find only readable messages, and none that are encrypted, hidden or deleted', async () => {
  const [ada, ben, stranger] = (await people('Ada', 'Ben', 'Stranger')) as [Person, Person, Person];
  const chat = await newGroup(ada, ben);
  // All three contain the searched word, so being hidden or deleted is the only reason for the
  // last two to be missing from Ben's results.
  const [found, hidden, deleted] = [
    await say(ada, chat, 'Plantains at 50% off'),
    await say(ada, chat, 'plantains'),
    await say(ada, chat, 'Plantains!'),
  ];
  // The word stands in the body after the prefix, so a search that did not skip encrypted texts
  // would find this message.
  await say(ada, chat, 'e2e1:plantains');
  const photo = await send(ada, chat, { kind: 'image' });
  await send(ada, chat, { kind: 'image', view_once: true });
  await call(ben, `hide_messages('{${hidden}}')`);
  await call(ada, `delete_for_everyone('${deleted}')`);
  // A null chat searches all chats of the person, and an id limits the search to that chat.
  const search = async (person: Person, q: string, conv: string | null = null) =>
    (await as(person).run(sql`select * from public.search_messages(${q}, ${conv})`)).map((row) => row.id);
  assert.deepEqual(await search(ben, 'plantain'), [found]);
  // Spaces around the text are ignored and the percent sign is taken literally. As a wildcard it
  // would let '5%0' below match the "50" in this message.
  assert.deepEqual(await search(ben, ' 50% '), [found]);
  // Ada did not hide anything, so she finds both, with the newer message first.
  assert.deepEqual(await search(ada, 'plantain', chat), [hidden, found]);
  for (const [who, q, conv] of [
    [ben, '5%0', null],
    [ben, 'plantain', randomUUID()],
    [stranger, 'plantain', null],
    [stranger, 'plantain', chat],
  ] as const) {
    assert.deepEqual(await search(who, q, conv), [], q);
  }
  const recent = async (person: Person, ...kinds: string[]) =>
    (await as(person).run(sql`select * from public.recent_by_kind(${kinds}, 3)`)).map((row) => row.id);
  // The encrypted text is missing from search but belongs in this list, between the photo and the
  // first text. The view-once image and the deleted message are left out, even though their kinds
  // are requested.
  assert.deepEqual(await recent(ben, 'image', 'text', 'deleted'), [photo, (await recent(ben, 'text'))[0], found]);
  assert.deepEqual(await recent(stranger, 'image', 'text'), []);
});

test('the tables that the app subscribes to are published, and their primary keys reveal nothing to strangers', async () => {
  // Collects the primary key columns of every published table. Supabase Realtime cannot apply row
  // policies to deletions and sends the key of the deleted row, so subscribers may receive keys of
  // rows that they were never allowed to read.
  const rows = await system<{ table: string; key: string }>(`
    select t.tablename as table, string_agg(a.attname, ', ' order by a.attname) as key
    from pg_publication_tables t
    join pg_class c on c.relname = t.tablename and c.relnamespace = 'public'::regnamespace
    join pg_index i on i.indrelid = c.oid and i.indisprimary
    join pg_attribute a on a.attrelid = i.indrelid and a.attnum = any (i.indkey)
    where t.pubname = 'supabase_realtime' group by 1`);
  const keys = new Map(rows.map((row) => [row.table, row.key]));
  for (const table of [
    ...['messages', 'conversations', 'conversation_members', 'message_reactions', 'poll_votes', 'pay_marks'],
    ...['live_locations', 'message_pins', 'view_once_opens', 'chat_signals'],
  ]) {
    assert.ok(keys.has(table), table);
  }
  // This covers all published tables, not just those listed above. A combined key such as
  // "message_id, user_id" would fail, because it would tell who had reacted or voted.
  for (const [table, key] of keys) assert.match(key, /^(id|(message|payment)_id)$/, table);
});

test('leaving, undoing a reaction and archiving a chat are reported only to the affected users', async () => {
  const [ada, ben, cleo, late] = (await people('Ada', 'Ben', 'Cleo', 'Late')) as [Person, Person, Person, Person];
  const chat = await newGroup(ada, ben, cleo);
  const poll = await send(ada, chat, { kind: 'poll' });
  // Late joins after the poll was sent, so everything that happens to the poll concerns a message
  // from before her time.
  await call(ada, `add_group_members('${chat}', '{${late.id}}')`);
  // Each action is followed by its undoing. The expected lists contain one signal per pair, since
  // only the undoing is reported here.
  await call(ben, `react('${poll}', '👍')`);
  await call(ben, `react('${poll}', '')`);
  await call(ben, `vote_poll('${poll}', '{1}')`);
  await call(ben, `vote_poll('${poll}', '{}')`);
  await call(ben, `pin_message('${poll}', 86400)`);
  await call(ben, `unpin_message('${poll}')`);
  await as(ben).run(sql`update public.conversation_members set archived = true where conversation_id = ${chat}`);
  await call(ada, `remove_group_member('${chat}', '${cleo.id}')`);
  await call(ada, `make_group_admin('${chat}', '${ben.id}')`);
  // Signals about joining are left out here and counted separately at the end. Without coalesce, a
  // signal whose choices are null would be dropped too, because "not null" is null and not true.
  const told = async (person: Person) =>
    (
      await as(person).run(
        sql`select what, user_id, message_id, choices -> 'archived' as archived from public.chat_signals
          where not coalesce(choices ? 'joined', false) order by what`,
      )
    ).map((row) => [row.what, row.user_id, row.message_id, row.archived]);
  const left = ['left', cleo.id, null, null];
  const admin = ['member', ben.id, null, null];
  // Listed in the order of the sorted query. The pin has no user, unlike the reaction and the
  // vote.
  const takenBack = [
    ['pin', null, poll, null],
    ['reaction', ben.id, poll, null],
    ['vote', ben.id, poll, null],
  ];
  assert.deepEqual(await told(ada), [left, admin, ...takenBack]);
  assert.deepEqual(await told(ben), [['choices', ben.id, null, true], left, admin, ...takenBack]);
  assert.deepEqual(await told(cleo), [left], 'the removed member’s other devices need this signal');
  assert.deepEqual(await told(late), [left, admin], 'new members get no signals about earlier messages');
  assert.deepEqual(await told(await newPerson()), []);
  const joined = (person: Person) =>
    as(person).value(
      sql`select count(*)::integer from public.chat_signals where choices -> 'joined' = jsonb_build_array(${late.id})`,
    );
  // Cleo was a member when Late joined, but signals are checked against the present, so after her
  // removal she finds none.
  assert.deepEqual([await joined(ben), await joined(cleo)], [1, 0]);
});

test('what users change for themselves is reported to their own devices only', async () => {
  const [ada, ben] = (await people('Ada', 'Ben')) as [Person, Person];
  const chat = await newGroup(ada, ben);
  const [text, other] = [await say(ada, chat), await say(ada, chat)];
  const later = randomUUID();
  await as(ben).run(sql`insert into public.message_stars (message_id, conversation_id) values (${text}, ${chat})`);
  await as(ben).run(sql`delete from public.message_stars where message_id = ${text}`);
  await call(ben, `hide_messages('{${text},${other}}')`);
  // This message is already hidden, so the second call must not add another signal. The expected
  // list has one per message.
  await call(ben, `hide_messages('{${text}}')`);
  await call(ben, `schedule_message('${later}', '${chat}', now() + interval '1 hour', 'Later', '{}', '{}', null)`);
  await call(ben, `block_user('${ada.id}')`);
  await as(ben).run(sql`update public.profiles set name = 'Benjamin' where id = ${ben.id}`);
  await as(ben).run(sql`update public.profiles set read_receipts = false where id = ${ben.id}`);
  // The ids are random, so sorting by message_id as well gives the two 'hidden' signals a fixed
  // order, which the expected list reproduces with sort().
  const told = async (person: Person) =>
    (
      await as(person).run(`select what, message_id from public.chat_signals where what <> 'member'
        order by what, message_id`)
    ).map((row) => [row.what, row.message_id]);
  // The two profile updates are separate statements and give two signals. The block is reported to
  // Ben, while the last assertion shows that Ada learns nothing of it.
  assert.deepEqual(await told(ben), [
    ['blocks', null],
    ...[text, other].sort().map((id) => ['hidden', id]),
    ['planned', null],
    ['profile', null],
    ['profile', null],
    ['star', text],
    ['unstar', text],
  ]);
  assert.deepEqual(await told(ada), []);
});

test('new members don’t see earlier reactions, votes and payment marks', async () => {
  const [ada, ben, late] = (await people('Ada', 'Ben', 'Late')) as [Person, Person, Person];
  const chat = await newGroup(ada, ben);
  const [poll, pay] = [await send(ada, chat, { kind: 'poll' }), await send(ada, chat, { kind: 'pay' })];
  await call(ben, `react('${poll}', '👍')`);
  await call(ben, `vote_poll('${poll}', '{1,1,1}')`);
  await call(ben, `mark_paid('${pay}')`);
  await call(ben, `pin_message('${poll}', 86400)`);
  // Late must join after all the actions, because the test is about what existed before.
  await call(ada, `add_group_members('${chat}', '{${late.id}}')`);
  for (const table of ['message_reactions', 'poll_votes', 'pay_marks', 'message_pins']) {
    const rows = (person: Person) => as(person).run(`select * from public.${table} where conversation_id = '${chat}'`);
    // Ada's single row shows that the data exists, so Late's zero cannot come from an action that
    // failed to store anything.
    assert.deepEqual([(await rows(ada)).length, (await rows(late)).length], [1, 0], table);
  }
  assert.deepEqual(
    await as(ada).run('select options from public.poll_votes'),
    [{ options: [1] }],
    'a repeated option counts only once',
  );
});

test('no single request can block or fill the database', async () => {
  const [ada, ben] = (await people('Ada', 'Ben')) as [Person, Person];
  const chat = await newGroup(ada, ben);
  await say(ada, chat);
  // The same kind is requested twenty times with an enormous limit. The chat has one text, so a
  // single row proves that repeated kinds do not repeat the work or the results.
  const recent = await as(ada).run("select * from public.recent_by_kind(array_fill('text'::text, '{20}'), 2000000000)");
  assert.equal(recent.length, 1);
  // No particular error is expected, so any refusal of 1001 members passes.
  await assert.rejects(
    call(ada, `create_group('Many', array(select gen_random_uuid() from generate_series(1, 1001)))`),
  );
  await assert.rejects(
    call(ada, `add_group_members('${chat}', array(select gen_random_uuid() from generate_series(1, 1001)))`),
  );
  // 1.1 million characters are tried in the body, in meta, in an edit and in a planned text, since
  // a limit that missed one of these ways could be avoided through it.
  const long = 'x'.repeat(1_100_000);
  for (const columns of [{ body: long }, { meta: { long } }]) {
    await assert.rejects(send(ada, chat, columns), { code: '23514' });
  }
  const message = await say(ada, chat);
  await assert.rejects(call(ada, `edit_message('${message}', '${long}')`), { code: '23514' });
  const plan = (body: string) =>
    call(ada, `schedule_message(gen_random_uuid(), '${chat}', '2020-01-01', '${body}', '{}', '{}', null)`);
  await assert.rejects(plan(long), { code: '23514' });
  // Scheduled texts with past dates would delay those of other users.
  await assert.rejects(async () => {
    // The texts are planned one after another until one is refused. The 1000 is just an upper
    // bound for the loop: if all of them passed, nothing would be thrown and the test would fail.
    for (let i = 0; i < 1000; i++) await plan('Later');
  }, /too many/);
});

test('no message of a removed member appears after the system message about the removal', async () => {
  const [ada, gone] = (await people('Ada', 'Gone')) as [Person, Person];
  const chat = await newGroup(ada, gone);
  // All 60 tasks start together, and number 20 is the removal. How many messages get in before it
  // differs from run to run, so refused sends are ignored and their number is not checked.
  const writing = Array.from({ length: 60 }, async (_, turn) => {
    if (turn === 20) await call(ada, `remove_group_member('${chat}', '${gone.id}')`);
    else await say(gone, chat).catch(() => {});
  });
  await Promise.all(writing);
  // A send that overlapped with the removal but received a later time would come first here,
  // instead of the system message.
  const [last] = await system(
    sql`select body from public.messages where conversation_id = ${chat} order by created_at desc limit 1`,
  );
  assert.equal(last?.body, 'removed|Ada|Gone');
});
