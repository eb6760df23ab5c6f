/*
 * Checks in the database what people can see of each other, whom they can reach, and which
 * notifications their phones get. Statements run through as() with the rights of one person, while
 * system prepares or inspects data that users can't reach and service takes waiting notifications.
 * The privacy tests build people with openPerson, change their settings with choose and compare
 * the result of seen. The notification tests read from one queue that taking empties, so they
 * clear it first and take again after each step that they don't want to count.
 */
import assert from 'node:assert/strict';
import { randomUUID } from 'node:crypto';
import { test } from 'node:test';
import { PUSH_KINDS, type PushText, pushText } from '../../supabase/functions/_shared/pushTexts.ts';
import {
  as,
  newAccount,
  newGroup,
  newPerson,
  newSession,
  type Person,
  say,
  service,
  sql,
  system,
  visitor,
} from './harness';

interface Info {
  phone: string | null;
  avatar_path: string | null;
  about: string;
  online: boolean;
  last_seen_at: string | null;
  blocked_by_me: boolean;
}

/**
 * The tests rely on getting a row even when the viewer may see nothing: hidden fields are then
 * empty, but the person isn't missing.
 */
const infoOf = async (viewer: Person, person: Person) =>
  (await as(viewer).run(sql`select * from public.people_info(${[person.id]}::uuid[])`))[0] as unknown as Info;

/** Which of photo, about text and last-seen time the viewer can see. */
async function seen(viewer: Person, person: Person) {
  const info = await infoOf(viewer, person);
  // Null and an empty text both count as hidden. A person with no visible photo but the other two
  // details gives 'about, last seen'.
  return [info.avatar_path && 'photo', info.about && 'about', info.last_seen_at && 'last seen']
    .filter(Boolean)
    .join(', ');
}

/**
 * Fills in all three details, so that a label missing from seen means that the detail is hidden,
 * not that it was never set.
 */
async function openPerson(name: string): Promise<Person> {
  const person = await newPerson(name, { about: 'Here I am' });
  await system(sql`update public.profiles set avatar_path = ${`u/${person.id}/me.jpg`} where id = ${person.id}`);
  await as(person).run('select public.set_presence(true)');
  return person;
}

/**
 * Each entry completes a column name, so { photo: 'nobody' } sets privacy_photo. Settings that
 * aren't named keep their value, and an empty object changes nothing.
 */
const choose = (person: Person, choices: Record<string, string>) =>
  as(person).run(
    Object.entries(choices)
      .map(([what, who]) => `update public.profiles set privacy_${what} = '${who}' where id = '${person.id}'`)
      .join(';'),
  );

test('photo, about text and last seen are visible only to the people whom the user chose', async () => {
  const [ada, friend, stranger] = [await openPerson('Ada'), await openPerson('Friend'), await openPerson('Stranger')];
  // The common group is what makes Friend one of the people meant by 'chats'. Stranger shares
  // none.
  await newGroup(ada, friend);
  const all = 'photo, about, last seen';
  // The rows build on each other. In the third, about and last_seen are still 'chats' from the
  // second, so the friend loses only the photo. In the last, both are still 'nobody', so everyone
  // sees just the photo.
  for (const [choices, toFriend, toStranger] of [
    [{}, all, all],
    [{ photo: 'chats', about: 'chats', last_seen: 'chats' }, all, ''],
    [{ photo: 'nobody' }, 'about, last seen', ''],
    [{ about: 'nobody', last_seen: 'nobody' }, '', ''],
    [{ photo: 'everyone' }, 'photo', 'photo'],
  ] as const) {
    await choose(ada, choices);
    assert.deepEqual(
      [await seen(friend, ada), await seen(stranger, ada)],
      [toFriend, toStranger],
      JSON.stringify(choices),
    );
  }
  // One's own settings never hide one's own details, even with two of them at 'nobody'.
  assert.equal(await seen(ada, ada), all);
  assert.equal(
    await seen(ada, friend),
    'photo, about',
    'users who hide their last-seen time do not see that of others',
  );
});

test('a blocked person sees no details, gets no hint, and can’t add the blocking user to a group', async () => {
  const [ada, ben] = [await openPerson('Ada'), await openPerson('Ben')];
  await as(ada).run(sql`select public.block_user(${ben.id})`);
  assert.equal(await seen(ben, ada), '');
  // blocked_by_me speaks only of the viewer's own blocks. Ben must not learn from it that Ada
  // blocked him.
  assert.equal((await infoOf(ben, ada)).blocked_by_me, false);
  assert.equal((await infoOf(ada, ben)).blocked_by_me, true);
  assert.equal(await seen(ada, ben), 'photo, about, last seen');
  // Creating the group succeeds, but Ada is silently left out: Ben is its only member. An error
  // would tell him about the block.
  const group = await newGroup(ben, ada);
  assert.equal(
    (await as(ben).run(sql`select from public.conversation_members where conversation_id = ${group}`)).length,
    1,
  );
  assert.deepEqual(await as(ada).run('select id, name from public.my_blocked()'), [{ id: ben.id, name: 'Ben' }]);
  await as(ada).run(sql`select public.unblock_user(${ben.id})`);
  assert.equal(await seen(ben, ada), 'photo, about, last seen');
  await as(ada).refused(sql`select public.block_user(${ada.id})`, /oneself/);
});

test('a phone that loses its connection stops being online after 90 seconds', async () => {
  const [ada, ben] = [await openPerson('Ada'), await openPerson('Ben')];
  assert.equal((await infoOf(ben, ada)).online, true);
  // Ada never signed off, so only the age of her last sign of life can end the online state. 91
  // seconds is just past the limit.
  await system(sql`update private.presence set seen_at = now() - interval '91 seconds' where user_id = ${ada.id}`);
  assert.equal((await infoOf(ben, ada)).online, false);
  await as(ada).run('select public.set_presence(false)');
  const info = await infoOf(ben, ada);
  assert.equal(info.online, false);
  // Signing off replaces the time from 91 seconds ago with the current one, hence the tolerance of
  // only 10 seconds.
  assert.ok(
    Date.now() - Date.parse(info.last_seen_at!) < 10_000,
    'the last-seen time is stored for hidden and leaving users, too',
  );
});

test('a phone number is visible only to people who know it or got a message from its owner', async () => {
  const [ada, ben, stranger] = [await newPerson('Ada'), await newPerson('Ben'), await newPerson('Stranger')];
  const group = await newGroup(ben, ada);
  // Sharing a group isn't enough to see the number. It appears once Ada herself has written there.
  assert.equal((await infoOf(ben, ada)).phone, null);
  await say(ada, group);
  assert.equal((await infoOf(ben, ada)).phone, ada.phone);
  assert.equal((await infoOf(stranger, ada)).phone, null);
  // Whoever already has the number may look it up. The second number belongs to nobody and simply
  // gives no row.
  assert.deepEqual(await as(stranger).value(sql`select public.find_users_by_phone(${[ada.phone, '+237000000']})`), [
    { id: ada.id, name: 'Ada', phone: ada.phone },
  ]);
  // The lookup needs an account, or anyone could test numbers without being counted.
  await visitor.refused(sql`select public.find_users_by_phone(${[ada.phone]})`);
});

test('users who accept only contacts get no new chats from other people', async () => {
  const [ada, contact, mate, stranger] = [await newPerson(), await newPerson(), await newPerson(), await newPerson()];
  await newGroup(ada, mate);
  await as(ada).run(sql`update public.profiles set block_unknown = true where id = ${ada.id}`);
  // Sends the whole address book each time. The second call below replaces the first, so the
  // stranger who was in the first list is unknown again and gets refused.
  const sync = (...people: Person[]) =>
    as(ada).run(sql`select public.sync_known_contacts(${people.map((one) => one.id)}::uuid[])`);
  const start = sql`select public.start_direct_chat(${ada.id})`;
  await sync(stranger, contact);
  await sync(contact);
  assert.ok(await as(contact).value(start));
  // Mate is in no address book, but the group that Ada made with him is enough.
  assert.ok(await as(mate).value(start));
  await as(stranger).refused(start, /unknown_blocked/);
  await as(ada).run('select public.clear_known_contacts()');
  assert.deepEqual(await system(sql`select from private.known_contacts where user_id = ${ada.id}`), []);
});

test('only the owner can appear on their presence channel, and only permitted people can listen', async () => {
  const [ada, friend, blocked] = [await newPerson('Ada'), await newPerson('Friend'), await newPerson('Blocked')];
  await as(ada).run(sql`select public.block_user(${blocked.id})`);
  const may = async (person: Person, topic: string) => {
    // Listening is tested by selecting rows of the topic. Without a row, an empty result would not
    // show whether access was denied.
    await system(sql`insert into realtime.messages (topic, extension) values (${topic}, 'presence')`);
    // The topic is set only for the current transaction, so the setting and the statement that
    // depends on it have to run together.
    const on = sql`select set_config('realtime.topic', ${topic}, true);`;
    // Returns the extension if the insert was allowed and an empty text if not, so that a refusal
    // shows up in the result instead of ending the test.
    const send = (extension: string) =>
      as(person)
        .probe(on + sql`insert into realtime.messages (topic, extension) values (${topic}, ${extension})`)
        .then(
          () => extension,
          () => '',
        );
    const heard = await as(person).probe(on + sql`select from realtime.messages where topic = ${topic}`);
    return [heard.length ? 'listen' : '', await send('broadcast'), await send('presence')].filter(Boolean).join(', ');
  };
  const topic = `presence:${ada.id}`;
  assert.equal(await may(ada, topic), 'listen, broadcast, presence');
  // A friend may broadcast on the channel, but a presence entry would make Ada look online, so
  // that is left to her.
  assert.equal(await may(friend, topic), 'listen, broadcast');
  assert.equal(await may(blocked, topic), '');
  // Hiding the last-seen time must also close the channel, which would otherwise reveal when Ada
  // is online.
  await choose(ada, { last_seen: 'nobody' });
  assert.equal(await may(friend, topic), '');
  // An unknown user, an empty ID and a malformed ID must all be denied quietly. An error while
  // reading the ID would make the select in may throw and fail the test.
  for (const odd of [`presence:${randomUUID()}`, 'presence:', `presence:${friend.id}x`]) {
    assert.equal(await may(friend, odd), '', odd);
  }
});

test('users can send 20 reports a day and add evidence only to their own, and only the team can read them', async () => {
  const [ada, ben] = [await newPerson('Ada'), await newPerson('Ben')];
  // The fifth argument also blocks the reported person, as the next check shows.
  const report = await as(ada).value<string>(
    sql`select public.report_create(${ben.id}, null, 'spam', '', true, ${{ t: 'Buy!' }})`,
  );
  assert.equal((await infoOf(ada, ben)).blocked_by_me, true);

  // A path names the uploader and the report. Ben fails with Ada's ID in the path, and also with
  // his own ID, because the report isn't his.
  const shot = (person: Person) => `${person.id}/${report}/${randomUUID()}.jpg`;
  const upload = (path: string) =>
    sql`insert into storage.objects (bucket_id, name) values ('report-evidence', ${path})`;
  const path = shot(ada);
  await as(ada).run(upload(path));
  await as(ben).refused(upload(shot(ada)));
  await as(ben).refused(upload(shot(ben)));
  // The list contains a path of Ben's. It is dropped without an error and only Ada's is stored,
  // while the null leaves the earlier evidence as it was.
  const update = sql`select public.report_update(${report}, 'Look', ${[path, shot(ben)]}, null)`;
  await as(ada).run(update);
  await as(ben).refused(update);
  assert.deepEqual(await system(sql`select why, paths, evidence from private.reports where id = ${report}`), [
    { why: 'Look', paths: [path], evidence: { t: 'Buy!' } },
  ]);

  const shots = "select name from storage.objects where bucket_id = 'report-evidence'";
  assert.deepEqual(await as(ada).run(shots), []);
  const judge = await newPerson('Judge');
  // Ben joins the team but is the one reported, so he must not see the evidence against him. The
  // other team member does.
  await system(sql`insert into private.staff (user_id) values (${ben.id}), (${judge.id})`);
  assert.deepEqual([await as(judge).run(shots), await as(ben).run(shots)], [[{ name: path }], []]);
  // A decided report is closed: its author can neither change it nor add files.
  await system(sql`update private.reports set status = 'dismissed' where id = ${report}`);
  await as(ada).refused(update);
  await as(ada).refused(upload(shot(ada)));

  const stranger = await newPerson();
  // Only members can report a group, and the stranger isn't in this one.
  await as(stranger).refused(sql`select public.report_create(null, ${await newGroup(ada)}, 'spam')`);
  // One report from above plus these 19 makes 20, so the next one is over the daily limit.
  await system(
    sql`insert into private.reports (reporter, target, category) select ${ada.id}, ${ben.id}, 'spam' from generate_series(1, 19)`,
  );
  await as(ada).refused(sql`select public.report_create(${ben.id}, null, 'spam')`, /too many/);
});

interface Waiting {
  token: string;
  lang: string;
  note: Record<string, unknown>;
}

test('the app knows each kind of notification that the database sends, and each has its text', async () => {
  // Searches the source of all database functions that send notifications. Each match fills either
  // the type or the text and leaves the other null, which the flatMap calls below remove.
  const found = await system<{ type: string | null; text: string | null }>(`
    select distinct part[1] as type, part[2] as text from pg_proc p, regexp_matches(p.prosrc,
      $$'data',\\s*(?:'{"type": "|jsonb_build_object\\(\\s*'type', ')(\\w+)|'text', '(\\w+)'$$, 'g') part
    where p.prosrc ~ 'private\\.push'`);
  const kinds = found.flatMap(({ type }) => type ?? []);
  // Compares in both directions: a kind that the app doesn't know fails, and so does a listed kind
  // that no function sends.
  assert.deepEqual(kinds.sort(), [...PUSH_KINDS].sort());
  const texts = found.flatMap(({ text }) => text ?? []);
  // If the pattern no longer matched any text, the loop below would pass without checking
  // anything.
  assert.ok(texts.length);
  for (const text of texts) assert.ok(pushText('en', text as PushText), text);
});

test('notifications about a message follow each member’s settings', async () => {
  await system('delete from private.push_queue');
  const [ada, ben, muted, gone] = [
    await newPerson('Ada'),
    await newPerson('Ben', { notif_sound: 'drum', lang: 'fr' }),
    await newPerson(),
    await newPerson(),
  ];
  const group = await newGroup(ada, ben, muted, gone);
  for (const person of [ada, ben, muted, gone]) {
    // These phones don't list 'message', so they get a ready text to show. The phones in the next
    // test do, and get data instead.
    await as(person).run(sql`select public.register_push_token(${`token of ${person.id}`}, ${['reply']})`);
  }
  await as(muted).run(
    sql`update public.conversation_members set muted_until = '2999-01-01' where user_id = ${muted.id}`,
  );
  // Ending the session must be enough to stop notifications, although the token was never
  // unregistered.
  await system(sql`delete from auth.sessions where id = ${gone.session}`);
  // Null means that the queue was empty. An empty array means that something was waiting but no
  // phone is to be told, as with the muted chat below.
  const take = () => service.value<Waiting[] | null>('select public.push_take()');

  await say(ada, group, 'Nobody at the push service reads this');
  const waiting = await take();
  // Only Ben is left: Ada is the sender, one member is muted and one signed out. The note says
  // 'message' instead of the written text, and the channel follows his sound, 'drum'.
  assert.deepEqual(waiting, [
    {
      token: `token of ${ben.id}`,
      lang: 'fr',
      note: {
        title: 'A group',
        from: 'Ada',
        text: 'message',
        data: { conversationId: group },
        channel: 'msg_drum',
        silent: false,
      },
    },
  ]);
  assert.equal(await take(), null);

  const chat = await as(ada).value<string>(sql`select public.start_direct_chat(${muted.id})`);
  // The earlier update muted only the memberships that existed then. The new chat has its own and
  // must be muted as well.
  await as(muted).run(
    sql`update public.conversation_members set muted_until = '2999-01-01' where user_id = ${muted.id}`,
  );
  await say(ada, chat);
  assert.deepEqual(await take(), []);
  await as(ada).run(
    sql`insert into public.messages (id, conversation_id, meta) values (${randomUUID()}, ${chat}, ${{ urgent: true }})`,
  );
  assert.equal((await take())?.length, 1, 'urgent notifications are not silenced');
});

test('a phone that decrypts its own notifications gets the encrypted text with only its own key', async () => {
  const [ada, ben, cleo] = [await newPerson('Ada'), await newPerson('Ben'), await newPerson('Cleo')];
  const group = await newGroup(ada, ben, cleo);
  for (const person of [ben, cleo]) {
    // The person's ID serves as the token, so that take can pick out Ben's notifications.
    await as(person).run(sql`select public.register_push_token(${person.id}, ${['ring', 'message']})`);
  }
  await system('delete from private.push_queue');
  // Gives an empty array both when the queue is empty and when nothing in it is for Ben.
  const take = async () =>
    ((await service.value<Waiting[] | null>('select public.push_take()')) ?? [])
      .filter(({ token }) => token === ben.id)
      .map(({ note }) => note);
  // Builds an encrypted message whose k holds one wrapped key per reader. The result is compared
  // as text, so the order of the properties matters.
  const locked = (content: string, wraps: Record<string, unknown>) =>
    `e2e1:${JSON.stringify({ v: 1, s: 'k1', n: 'nonce', c: content, k: wraps })}`;
  const wrap = (name: string) => [name, 'n', 'AAAA'];
  const about = { uid: ben.id, conversationId: group };

  const id = await say(ada, group, locked('text', { [cleo.id]: wrap('cleo'), [ben.id]: wrap('ben') }));
  const [{ data, ...more }] = (await take()) as [{ data: Record<string, unknown> }];
  assert.deepEqual(more, { silent: false }, 'no text that the system would show without the app');
  // The time differs on each run, so it is only checked to be a date and then left out of the
  // comparison.
  const { messageAt, ...told } = data;
  assert.ok(Date.parse(String(messageAt)));
  assert.deepEqual(told, {
    ...about,
    messageId: id,
    kind: 'text',
    sender: ada.id,
    title: 'A group',
    author: 'Ada',
    channel: 'messages',
    silent: false,
    body: locked('text', { [ben.id]: wrap('ben') }),
  });
  // Without a usable encrypted text the notification still arrives, but has no body: for plain
  // text, a text too long to send along, one without a key for Ben, and broken JSON.
  for (const body of ['In the clear', locked('A'.repeat(4000), { [ben.id]: wrap('ben') }), locked('x', {}), 'e2e1:{']) {
    await say(ada, group, body);
    const [note] = (await take()) as [{ data: { body?: string } }];
    assert.equal(note.data.body, undefined, body.slice(0, 20));
  }

  const remove = (mid: string) => as(ada).run(sql`select public.delete_for_everyone(${mid})`);
  await remove(id);
  assert.deepEqual(await take(), [{ silent: true, data: { type: 'msg_del', ...about, messageId: id } }]);
  const read = await say(ada, group);
  // Takes the notification about the new message, so that the next check sees only what reading
  // causes.
  await take();
  const markRead = sql`select public.mark_read(${group})`;
  await as(ben).run(markRead);
  assert.deepEqual(await take(), [], 'the phone that read the chat needs no message');
  await remove(read);
  assert.deepEqual(await take(), [], 'the notification is already gone');

  await say(ada, group);
  await take();
  // Ben now reads in another session. This time his phone must be told, so that it can remove its
  // notification.
  await as({ ...ben, session: await newSession(ben) }).run(markRead);
  const [{ data: reading }] = (await take()) as [{ data: Record<string, unknown> }];
  assert.deepEqual([reading.type, reading.conversationId], ['read', group]);

  const call = { title: 'Ada', text: 'call', category: 'call', ttl: 45, data: { type: 'call' } };
  await system(sql`select private.push(${ben.id}, ${call})`);
  // A phone that lists 'ring' shows the call itself, so title, text and category are dropped. The
  // uid is added so that it knows which account is meant.
  assert.deepEqual(await take(), [{ ttl: 45, data: { type: 'call', uid: ben.id } }]);
});

test('a new sign-in notifies the other phones, and a push token belongs to the account that used it last', async () => {
  await system('delete from private.push_queue');
  const [ada, ben] = [await newPerson('Ada'), await newPerson('Ben')];
  const [oldPhone, newPhone] = [randomUUID(), randomUUID()];
  // The same account in a second session, which stands for the new phone.
  const second = { ...ada, session: await newSession(ada) };
  await as(ada).run(sql`select public.register_push_token(${oldPhone}, '{}')`);
  await as(second).run(sql`select public.register_push_token(${newPhone}, '{}')`);
  const signIn = sql`select public.note_sign_in('Pixel', 'sign_in', ${newPhone}, 'fr')`;
  const told = async () =>
    ((await service.value<Waiting[] | null>('select public.push_take()')) ?? []).map((one) => [
      one.token,
      one.note.body,
    ]);
  await as(second).run(signIn);
  // The phone that signs in passes its own token and is not notified about itself.
  assert.deepEqual(await told(), [[oldPhone, 'Pixel']]);

  await as(ben).run(sql`select public.register_push_token(${oldPhone}, '{}')`);
  // The token has moved to Ben, so Ada's late request must not remove it.
  await as(ada).run(sql`select public.unregister_push_token(${oldPhone})`);
  await as(second).run(signIn);
  // Ada's only remaining token is that of the phone signing in, so there is nobody to tell.
  assert.deepEqual(await told(), []);
  assert.deepEqual(await system(sql`select user_id from private.push_tokens where token = ${oldPhone}`), [
    { user_id: ben.id },
  ]);
});

test('being added to a group by a stranger reveals nothing to them until the user writes there', async () => {
  const [ada, stranger] = [await openPerson('Ada'), await openPerson('Stranger')];
  await choose(ada, { photo: 'chats', about: 'chats', last_seen: 'chats' });
  await as(ada).run(sql`update public.profiles set block_unknown = true where id = ${ada.id}`);
  const start = sql`select public.start_direct_chat(${ada.id})`;
  // Ada is put into the group without doing anything, so it must not count as a common chat.
  const group = await newGroup(stranger, ada);
  // Handing over the group to Ada must not count as taking part either.
  await as(stranger).run(sql`select public.make_group_admin(${group}, ${ada.id})`);
  assert.equal(await seen(stranger, ada), '');
  await as(stranger).refused(start, /unknown_blocked/);
  // Writing once is Ada's own decision. It opens her details to the group and also lets its
  // members start a chat.
  await say(ada, group);
  assert.equal(await seen(stranger, ada), 'photo, about, last seen');
  assert.ok(await as(stranger).value(start));

  const joiner = await openPerson('Joiner');
  await choose(joiner, { photo: 'chats' });
  const code = await as(stranger).value<string>(sql`select public.group_invite_code(${group})`);
  // Only the photo was limited to 'chats'. The other two details are visible to everyone by
  // default.
  assert.equal(await seen(stranger, joiner), 'about, last seen');
  await as(joiner).run(sql`select public.join_group_v2(${code})`);
  assert.equal(await seen(stranger, joiner), 'photo, about, last seen', 'joining by oneself counts as taking part');
});

test('strangers can add a user to only a limited number of groups', async () => {
  const [ada, organiser] = [await newPerson('Ada'), await newPerson('Organiser')];
  // One person gets through fifteen times, and the sixteenth group is refused.
  for (let group = 1; group <= 15; group++) await newGroup(organiser, ada);
  await as(organiser).refused(sql`select public.create_group('Again', ${[ada.id]}::uuid[])`, /too many strangers/);
  // Each of these stays below the limit per person, but there is also a total: of 15 + 4 × 12 = 63
  // attempts, only 50 put Ada into a group.
  for (let stranger = 1; stranger <= 4; stranger++) {
    const another = await newPerson('Stranger');
    for (let group = 1; group <= 12; group++) await newGroup(another, ada);
  }
  assert.equal((await as(ada).run('select from public.my_chats()')).length, 50);
  const friends = await newPerson('Friend');
  // Ada's own group and the one from her friend come on top: 50 + 2 = 52. Her message makes the
  // first a chat in which she takes part.
  await say(ada, await newGroup(ada, friends));
  await newGroup(friends, ada);
  assert.equal(
    (await as(ada).run('select from public.my_chats()')).length,
    52,
    'people with a common chat can still add the user',
  );
});

test('nobody can look up all phone numbers of a country', async () => {
  const thief = await newPerson('Thief');
  // Looks up 500 consecutive numbers. Calls advance by 500 as well, so no number is asked for
  // twice and every one counts as new.
  const find = (from: number) =>
    as(thief).run(
      `select public.find_users_by_phone(array(select '+23767' || n from generate_series(${from}, ${from + 499}) n))`,
    );
  // Uploading an address book of 5,000 numbers six times is allowed.
  for (let call = 0; call < 60; call++) await find(1000000 + call * 500);
  await assert.rejects(async () => {
    // The limit has to strike before half a million numbers have been tried.
    for (let call = 60; call < 1000; call++) await find(1000000 + call * 500);
  }, /too many/);
});

test('array arguments have a maximum size, also when they are nested', async () => {
  const ada = await newPerson('Ada');
  const report = await as(ada).value(sql`select public.report_create(${(await newPerson()).id}, null, 'spam')`);
  // Each row has the call with % in place of the array, the largest size allowed and the SQL value
  // that fills it.
  for (const [call, most, value] of [
    ['find_users_by_phone(%)', 500, "'+237670000000'"],
    ['people_info(%)', 500, 'gen_random_uuid()'],
    ['badges_get(%)', 200, 'gen_random_uuid()'],
    ['sync_known_contacts(%)', 5000, 'gen_random_uuid()'],
    ['e2e_current_keys(%)', 5000, 'gen_random_uuid()'],
    ['recent_by_kind(%)', 20, "'text'"],
    ['register_push_token(gen_random_uuid()::text, %)', 50, "'call'"],
    [`report_update('${report}', '', %)`, 4, "'x.jpg'"],
  ] as const) {
    const ask = (list: string) => as(ada).run(`select public.${call.replace('%', list)}`);
    // array_fill can't tell the type of a bare quoted literal, so those need a cast.
    // gen_random_uuid() already has a type.
    const type = value.startsWith("'") ? '::text' : '';
    await ask(`array_fill(${value}${type}, '{${most}}')`);
    // One row with one element too many. A check of the first dimension alone would count 1 and
    // let it pass, so all elements have to be counted. PT413 makes PostgREST answer with status
    // 413.
    await assert.rejects(ask(`array_fill(${value}${type}, '{1, ${most + 1}}')`), { code: 'PT413' }, call);
  }
});

test('a user with many fake push tokens doesn’t delay the notifications of others', async () => {
  const [ada, thief] = [await newPerson('Ada'), await newPerson('Thief')];
  const register = (person: Person, token: string) =>
    as(person).run(sql`select public.register_push_token(${token}, '{}')`);
  // The number in the token shows the order of registration, which the last check needs.
  for (let i = 0; i < 30; i++) await register(thief, `made up ${i} ${thief.id}`);
  const group = await newGroup(ada, thief);
  await system('delete from private.push_queue');
  await say(ada, group);
  const waiting = (await service.value<Waiting[]>('select public.push_take()')).map((one) => one.token);
  // Ada has registered no token here, so everything that is waiting belongs to the other person.
  assert.ok(waiting.length <= 10, `${waiting.length} for one person`);
  assert.ok(waiting.includes(`made up 29 ${thief.id}`), 'the latest tokens are kept');
});

test('blocks and bans also apply to a new account with the same phone number', async () => {
  const [ada, ben] = [await openPerson('Ada'), await newPerson('Ben')];
  const group = await newGroup(ada, ben);
  const code = await as(ada).value<string>(sql`select public.group_invite_code(${group})`);
  await as(ada).run(sql`select public.block_user(${ben.id}); select public.ban_group_member(${group}, ${ben.id})`);
  // The second round shows that the block also passes from one replacement account to the next,
  // not just from the original one.
  for (let account = 1; account <= 2; account++) {
    await system(sql`delete from auth.users where email = private.account_mail(${ben.phone})`);
    const again = await newAccount(ben.phone);
    await as(again).run(sql`insert into public.profiles (id, phone, name) values (${again.id}, ${ben.phone}, 'New')`);
    // Starting a chat and writing both succeed, so the blocked person gets no hint. Ada just never
    // sees the message.
    const chat = await as(again).value<string>(sql`select public.start_direct_chat(${ada.id})`);
    await say(again, chat);
    assert.deepEqual(await as(ada).run("select from public.messages where kind = 'text'"), []);
    assert.equal(await seen(again, ada), '');
    await as(again).refused(sql`select public.join_group_v2(${code})`);
    // The list shows the new account in place of the deleted one, so Ada can still undo the block.
    assert.deepEqual(await as(ada).run('select id from public.my_blocked()'), [{ id: again.id }]);
  }
  // Unblocks by the ID in the list, because the one that Ada blocked no longer exists.
  await as(ada).run('select public.unblock_user(id) from public.my_blocked()');
  await system(sql`delete from auth.users where email = private.account_mail(${ben.phone})`);
  // Once forgiven, the phone number must not bring the block back with another new account.
  const forgiven = await newAccount(ben.phone);
  await as(forgiven).run(
    sql`insert into public.profiles (id, phone, name) values (${forgiven.id}, ${ben.phone}, 'New')`,
  );
  assert.notEqual(await seen(forgiven, ada), '');
});
