/*
 * Checks what people nearby learn about each other and how invitations are rewarded, by calling
 * database functions as different test users. Most nearby tests place people on the map with
 * `visible` and compare the short texts from `listOf`. Invitation tests read their counters
 * through `referralOf`. Both go through `call`, which acts with the rights of one person, while
 * direct SQL through `system` prepares or inspects rows. Each test creates its own people, and
 * within a test the order of steps matters, because later checks build on earlier moves, blocks
 * and orders.
 */
import assert from 'node:assert/strict';
import { randomUUID } from 'node:crypto';
import { test } from 'node:test';
import { as, newPerson, type Person, say, sql, system, visitor } from './harness';

/**
 * The text goes into the query as it is, so callers must write valid SQL, including the quotes
 * around strings.
 */
const call = <T = unknown>(person: Person, what: string) => as(person).value<T>(`select public.${what}`);
const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000);

// Map cells north (N) and east (E) of `HERE`, named by the distance between their centres in units of 100 m.
const HERE = 's00000';
const [N06, E12, N24, E98, FAR] = ['s00001', 's00002', 's0000h', 's00040', 's0h000'];

async function visible(name: string, cell: string, settings: Record<string, unknown> = {}) {
  // Two days old, because accounts younger than a day are refused. `settings` comes last and can
  // override this.
  const person = await newPerson(name, { created_at: daysAgo(2), ...settings });
  // Has to come before `nearby_set`, which is refused with `nearby_disabled` until sharing is
  // enabled.
  await call(person, 'nearby_enable(true)');
  await call(person, `nearby_set('${cell}')`);
  return person;
}
/**
 * Keeps the order of the answer, so comparing the texts also checks that the nearest person comes
 * first.
 */
const listOf = async (person: Person) =>
  (await call<{ name: string; band: string }[]>(person, 'nearby_list()')).map(({ name, band }) => `${name} ${band}`);

test('people nearby see only an approximate distance, and disappear immediately when they stop sharing or hide', async () => {
  const ada = await visible('Ada Ngo', HERE);
  const photo = (id: string) => `u/${id}/a.jpg`;
  const ben = await visible('Ben Foe', N06!, { privacy_photo: 'nobody' });
  const cleo = await visible('Cleo', E12!);
  // Rude and Bad are in Ada's own cell, so only the block and the suspension can explain why they
  // are missing from her list.
  const [dan, rude, bad] = [await visible('Dan', N24!), await visible('Rude', HERE), await visible('Bad', HERE)];
  await visible('Far', E98!);
  for (const one of [ada, ben])
    await as(one).run(sql`update public.profiles set avatar_path = ${photo(one.id)} where id = ${one.id}`);
  await call(rude, `block_user('${ada.id}')`);
  await system(sql`insert into private.suspensions (phone) values (${bad.phone})`);
  // The distances of 0.6, 1.2 and 2.4 km fall into three bands, and 9.8 km is out of reach. Ben
  // Foe appears only with his first name.
  assert.deepEqual(await listOf(ada), ['Ben < 1 km', 'Cleo 1-2 km', 'Dan 2-5 km']);
  const [first] = await call<object[]>(ben, 'nearby_list()');
  // The exact set of keys matters: an added cell, phone number or precise distance would fail
  // here.
  assert.deepEqual(Object.keys(first!).sort(), ['avatar_path', 'band', 'id', 'name']);
  const seen = async (by: Person, who: Person) =>
    (await call<{ id: string; avatar_path: string | null }[]>(by, 'nearby_list()')).find(({ id }) => id === who.id);
  // Both have a photo stored, but Ben shows his to nobody, so Ada gets null.
  assert.deepEqual([(await seen(ben, ada))?.avatar_path, (await seen(ada, ben))?.avatar_path], [photo(ada.id), null]);

  await call(ben, `nearby_hide('${ada.id}')`);
  await call(cleo, 'nearby_off()');
  await call(dan, 'nearby_disable()');
  // Hiding works in both directions: Ben hid Ada, and neither finds the other any more.
  assert.deepEqual([await listOf(ada), await seen(ben, ada)], [[], undefined]);
  // The stored place itself must be erased, not just left out of the lists.
  assert.deepEqual(await system(sql`select place from private.nearby where user_id in (${cleo.id}, ${dan.id})`), [
    { place: null },
  ]);
  await as(cleo).refused('select public.nearby_list()', /nearby_not_visible/);
  await as(dan).refused('select public.nearby_list()', /nearby_disabled/);
});

test('nobody can locate a person by moving around and searching repeatedly', async () => {
  const ada = await visible('Ada', FAR!);
  const thief = await visible('Thief', 's0h001');
  assert.deepEqual(await listOf(thief), ['Ada < 1 km']);
  // If each move were measured anew, the changes of band would narrow down where Ada is. The band
  // must stay as it was first shown.
  for (const cell of ['s0h002', 's0h00h', 's0h020', 's0hh00']) {
    await call(thief, `nearby_move('${cell}')`);
    assert.deepEqual(await listOf(thief), ['Ada < 1 km'], cell);
  }
  // Leaving and coming back must not trigger a new measurement either.
  await call(thief, 'nearby_disable()');
  await call(thief, 'nearby_enable(true)');
  await call(thief, `nearby_set('s0h00h')`);
  assert.deepEqual(await listOf(thief), ['Ada < 1 km']);
  // The thief is now two steps north of Ada, 2.4 km as with `N24`, so her new share puts her in
  // the 2-5 km band.
  const until = await call(ada, `nearby_set('${FAR}')`);
  assert.deepEqual(
    await listOf(thief),
    ['Ada 2-5 km'],
    'the distance is updated only when Ada shares her location again',
  );
  assert.equal(await call(ada, `nearby_move('${FAR}')`), until, 'moving does not prolong the hour');

  const passer = await visible('Passer', 's0h040');
  assert.deepEqual(await listOf(passer), []);
  // The passer began out of reach, 9.8 km to the east. Even standing in Ada's cell must not reveal
  // her, because she hasn't shared since.
  await call(passer, `nearby_move('${FAR}')`);
  assert.deepEqual(
    (await listOf(passer)).filter((one) => one.startsWith('Ada')),
    [],
    'moving into the area reveals nobody',
  );
  // Fixes only that the limit is reached within twenty more moves, not at which one. Any other
  // error fails the test.
  await assert.rejects(async () => {
    for (let tries = 0; tries < 20; tries++) await call(thief, `nearby_move('${HERE}')`);
  }, /nearby_rate_limited/);
});

test('people who met nearby never see the number of the other, whoever writes and however late', async () => {
  const [ada, ben] = [await visible('Ada', HERE), await visible('Ben', HERE)];
  await call(ada, 'nearby_list()');
  // Ben stops sharing before the chat exists, so the protection has to outlast the sharing.
  await call(ben, 'nearby_disable()');
  // Reads the number in three ways. A missing row gives undefined rather than null and fails the
  // comparison. Only the first row of `my_chats` is read, so the chat under test must be at the
  // top.
  const phones = async (chat: string, me: Person, other: Person) => [
    (
      await as(me).run<{ phone: string | null }>(sql`select phone from public.people_info(array[${other.id}]::uuid[])`)
    )[0]?.phone,
    (await as(me).run<{ other_phone: string | null }>('select other_phone from public.my_chats()'))[0]?.other_phone,
    (await call<{ members: { id: string; phone: string | null }[] }>(me, `chat_details('${chat}')`)).members.find(
      ({ id }) => id === other.id,
    )?.phone,
  ];
  const chat = await call<string>(ada, `start_direct_chat('${ben.id}')`);
  for (const one of [ada, ben]) await say(one, chat);
  assert.deepEqual(await phones(chat, ben, ada), [null, null, null]);
  assert.deepEqual(await phones(chat, ada, ben), [null, null, null]);

  // The counterpart: Cleo didn't meet Ada nearby, so her number is visible in all three places.
  // This proves that null above isn't simply the usual answer.
  const cleo = await newPerson('Cleo');
  const known = await call<string>(cleo, `start_direct_chat('${ada.id}')`);
  await say(cleo, known);
  assert.deepEqual(await phones(known, ada, cleo), [cleo.phone, cleo.phone, cleo.phone]);
});

test('"People nearby" requires an adult with an account that is at least a day old', async () => {
  const [fresh, old] = [await newPerson('Fresh'), await newPerson('Old', { created_at: daysAgo(2) })];
  await as(fresh).refused('select public.nearby_enable(true)', /nearby_new_account/);
  await as(old).refused('select public.nearby_enable(false)', /nearby_adult_required/);
  await as(old).refused(`select public.nearby_set('${HERE}')`, /nearby_disabled/);
  assert.deepEqual(await as(old).run('select * from public.nearby_status()'), []);
  await call(old, 'nearby_enable(true)');
  // The geohash alphabet has no letter a, so this isn't a cell.
  await as(old).refused(`select public.nearby_set('s0000a')`, /no such area/);
  assert.deepEqual(await as(old).run('select * from public.nearby_status()'), [{ enabled: true, visible_until: null }]);
  await visitor.refused('select public.nearby_list()');
  // Six geohash characters hold 15 bits per axis, so a cell is 360 / 2 ** 15 = 0.01099 degrees
  // wide and half as high. Any point in it is at most half a cell from the middle, and the
  // tolerances are just above that.
  const [middle] = await system(`select abs(p[0] - 10.40744) < 0.0055 as lon, abs(p[1] - 57.64911) < 0.00275 as lat
    from private.area_middle('u4pruy') p`);
  assert.deepEqual(middle, { lon: true, lat: true });
});

/**
 * `counted` is the order money collected towards the next reward, and `pending` is the reward
 * money earned so far. `referred_by` holds a name, not an id.
 */
interface Referral {
  code: string;
  counted: number;
  invited: number;
  pending: number;
  referred_by: string;
  can_enter: boolean;
}
const referralOf = (person: Person) => call<Referral>(person, 'referral_my()');

test('an invite code works once, only for new users, and not for its owner', async () => {
  const [ada, ben] = [await newPerson('Ada'), await newPerson('Ben')];
  const late = await newPerson('Late', { created_at: daysAgo(8) });
  const { code, can_enter } = await referralOf(ada);
  assert.match(code, /^[A-Z2-9]{8}$/);
  assert.equal(can_enter, true);
  const use = (person: Person, text: string) => call(person, `referral_use('${text}')`);
  // The calls run one after the other, so Ben's wrong attempt comes first and must not spoil the
  // right one. Spaces and lower case are accepted.
  assert.deepEqual(
    [await use(ada, code), await use(late, code), await use(ben, 'WRONG'), await use(ben, ` ${code.toLowerCase()} `)],
    ['self', 'late', 'bad', 'ok'],
  );
  assert.equal(await use(ben, code), 'already');
  const { referred_by, can_enter: again } = await referralOf(ben);
  assert.deepEqual([referred_by, again, (await referralOf(ada)).invited], ['Ada', false, 1]);
  const guesser = await newPerson('Guesser');
  // A set keeps each answer once, in the order of first appearance. It shows that the lock comes
  // within eleven tries, but not at which one.
  const answers = new Set<unknown>();
  for (let tries = 0; tries < 11; tries++) answers.add(await use(guesser, `GUESS${tries}`));
  assert.deepEqual([...answers], ['bad', 'locked']);
});

test('delivered orders of invited users earn each reward only once, up to the monthly limit', async () => {
  const [ada, buyer, seller] = [await newPerson('Ada'), await newPerson('Buyer'), await newPerson('Seller')];
  const { code } = await referralOf(ada);
  for (const one of [buyer, seller]) await call(one, `referral_use('${code}')`);
  // The defaults describe an order that counts. Each refused case below changes just one of them.
  const order = async (amount: number, status = 'delivered', payment = 'completed', disputed = false) => {
    const [oid, pid] = [randomUUID(), randomUUID()];
    await system(sql`insert into public.orders (id, buyer, seller, items, total, status)
      values (${oid}, ${buyer.id}, ${seller.id}, '[]', ${amount}, ${status})`);
    await system(sql`insert into public.payments (id, kind, status, amount, test, payer, payee, order_id, escrow)
      values (${pid}, 'order', ${payment}, ${amount}, true, ${buyer.id}, ${seller.id}, ${oid}, true)`);
    await system(sql`insert into public.escrows (payment_id, buyer, seller, amount, dispute_by)
      values (${pid}, ${buyer.id}, ${seller.id}, ${amount}, ${disputed ? buyer.id : null})`);
  };
  const earned = async () => {
    const { counted, pending } = await referralOf(ada);
    return [counted, pending];
  };
  await order(150_000);
  await order(900_000, 'shipped');
  await order(900_000, 'delivered', 'held');
  await order(900_000, 'delivered', 'completed', true);
  // Buyer and seller were both invited by Ada, yet the order counts once. Each 900 000 order would
  // be enough for several rewards, so counting one by mistake would show.
  assert.deepEqual(await earned(), [150_000, 0]);
  await order(150_000);
  // Reading the counters and settling run at the same time and must not grant the same reward
  // twice.
  await Promise.all([earned(), earned(), system('select private.settle_referrals()'), earned()]);
  // Two orders make 300 000. One reward of 1000 uses up 200 000, and 100 000 remains.
  assert.deepEqual(await earned(), [100_000, 1000]);
  await order(10_000_000);
  // 10 100 000 would be enough for 50 more rewards, but the total stops at 20 000. The counter
  // then stays at a full 200 000.
  assert.deepEqual(await earned(), [200_000, 20_000]);
});
