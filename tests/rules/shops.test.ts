/*
 * Checks the database's shop rules by running SQL with the rights of different people and
 * comparing what each of them gets back. Statements through as(person) run as that user, while
 * system, service and asOwner prepare or read what users can't reach, such as plans, suspensions
 * or an order's status. The helpers build on each other: newShop makes a seller, chatWith opens a
 * chat with that seller, and newOrder needs such a chat for its row. The tests make their own
 * people but share one database, so global things like the payment mode must be put back. Denial
 * takes three forms: an error, an empty result where row rules filter silently, or null from a
 * function.
 */
import assert from 'node:assert/strict';
import { randomUUID } from 'node:crypto';
import { test } from 'node:test';
import { ORDER_NOTICE } from '@/messaging/orderNotices';
import { as, asOwner, newGroup, newPerson, type Person, say, service, sql, system } from './harness';
import { advancePayment, pay } from './testMoney';

type Json = Record<string, unknown>;

/**
 * Replaces the whole business object instead of merging into it. A later call that leaves out
 * name, auto or quiet therefore removes them, and several tests use this to switch a setting off.
 * The update runs with the person's own rights, so the database's checks apply.
 */
const setBusiness = (person: Person, business: Json) =>
  as(person).run(sql`update public.profiles set business = ${business} where id = ${person.id} returning id`);

/** A seller whose shop is on. */
async function newShop(name = 'Shop', business: Json = {}): Promise<Person> {
  // The personal name differs from every shop name used here, so a test can tell which of the two
  // a customer gets to see.
  const seller = await newPerson('Mrs Seller');
  // The caller's fields come last and can replace the defaults, for example on: false for a closed
  // shop.
  await setBusiness(seller, { on: true, name, ...business });
  return seller;
}

/**
 * Calling this again for the same two people returns the same chat, so tests can use it to look up
 * a chat as well as to open one.
 */
const chatWith = (buyer: Person, seller: Person) =>
  as(buyer).value<string>(sql`select public.start_business_chat(${seller.id})`);

/** Inserts an order with any status, ignoring the usual steps. */
async function newOrder(buyer: Person, seller: Person, status: string, items: Json[] = []): Promise<string> {
  const id = randomUUID();
  // Quantity times price, summed over the items: one dress at 1000 and three shirts at 100 give
  // 1300. Without items the total is 0.
  const total = items.reduce((sum, { qty, price }) => sum + Number(qty) * Number(price), 0);
  // This runs as the buyer under the normal rules, so the shop must be on or the chat must already
  // exist, even though the order itself skips the usual steps.
  const chat = await chatWith(buyer, seller);
  await system(sql`insert into public.orders (id, buyer, seller, conversation_id, items, total, status)
    values (${id}, ${buyer.id}, ${seller.id}, ${chat}, ${JSON.stringify(items)}, ${total}, ${status})`);
  return id;
}

/**
 * This is a plain update, so it has no effect unless the shop already has its row. Terms are
 * replaced as a whole, and leaving them out clears individual ones.
 */
const setPlan = (seller: Person, plan: string, terms: Json = {}) =>
  system(sql`update private.shops set plan = ${plan}, terms = ${terms} where owner = ${seller.id}`);

const addProduct = (seller: Person, fields: Json = {}) => {
  // Fields given by the caller win, including id, which lets a test send the same product twice.
  const product: Json = { id: randomUUID(), name: 'Thing', price: 500, ...fields };
  // Arrays are turned into JSON text because an array parameter would otherwise be bound as a
  // Postgres array, as in the uuid[] calls further down. Names and values come from the same
  // object, so their order matches.
  const values = Object.values(product).map((value) => sql`${Array.isArray(value) ? JSON.stringify(value) : value}`);
  return as(seller).value<string>(
    `insert into public.products (${Object.keys(product)}) values (${values}) returning id`,
  );
};

test('a shop is visible only while it is on, and shows its true opening date', async () => {
  const buyer = await newPerson();
  const auto = { greet: { on: true, text: 'Hi' }, days: [1], open: '08:00', close: '18:00' };
  const seller = await newShop('Chez Ada', { quiet: true, since: '2001-01-01', auto });
  const infoFor = (viewer: Person) => as(viewer).value<Json | null>(sql`select public.business_info(${seller.id})`);
  const pageFor = (viewer: Person) => as(viewer).value<Json | null>(sql`select public.shop_profile(${seller.id})`);

  // The opening date depends on the clock, so it is taken out and checked separately. The rest can
  // then be compared exactly.
  const { since, ...told } = (await infoFor(buyer))!;
  const hours = { days: [1], open: '08:00', close: '18:00' };
  // A customer gets the opening hours but neither the greeting text nor the quiet setting. The
  // exact comparison also fails if a new private field starts to leak.
  assert.deepEqual(told, { on: true, name: 'Chez Ada', auto: hours, products: 0 });
  // The date of 2001 that the seller sent is ignored: the shop was opened within the last minute.
  assert.ok(Date.now() - Date.parse(since as string) < 60_000);
  assert.equal((await infoFor(seller))?.quiet, true);
  assert.equal((await pageFor(buyer))?.name, 'Chez Ada');

  await setBusiness(seller, { on: false, name: 'Chez Ada' });
  assert.deepEqual([await infoFor(buyer), await pageFor(buyer)], [null, null]);
  // The new object had no date, yet the owner still gets the first one, so switching the shop off
  // doesn't reset it.
  assert.deepEqual(await infoFor(seller), { on: false, name: 'Chez Ada', since, products: 0 });

  for (const bad of [{ hours: { a: 1 } }, { email: ['a'] }, { name: 'x'.repeat(301) }]) {
    await assert.rejects(setBusiness(seller, bad), /bad business profile/);
  }
  // Even one's own business column can't be selected directly. Reading goes through the functions,
  // which decide what each viewer gets.
  await as(seller).refused('select business from public.profiles');
  // Row rules hide the row from this update, so it succeeds with no rows changed instead of
  // raising an error.
  assert.deepEqual(
    await as(buyer).run(sql`update public.profiles set business = '{}' where id = ${seller.id} returning id`),
    [],
  );
});

test('the directory finds listed shops by any word, with paid plans first, then by rating', async () => {
  // The timestamp makes the city unique, and each search below includes it, so shops from other
  // tests or earlier runs don't appear in the results.
  const city = `Ngaoundéré${Date.now()}`;
  const open = { listed: true, category: 'food', city };
  const [plain, loved, paid, tailor, suspended] = [
    await newShop('Plain', open),
    await newShop('Loved', { ...open, description: 'Beignets à 100%' }),
    await newShop('Paid', open),
    await newShop('Tailor', { ...open, category: 'tailor' }),
    await newShop('Suspended', open),
  ];
  // These two shops match the same searches and differ only in listed or on, so they would show up
  // below if either setting were ignored.
  await newShop('Not listed', { ...open, listed: false });
  await newShop('Closed', { ...open, on: false });
  await setPlan(paid, 'pro');
  await system(sql`insert into private.suspensions (phone) values (${suspended.phone})`);
  await addProduct(plain, { name: 'Poulet braisé' });
  await addProduct(plain, { name: 'Secret', hidden: true });
  // Two buyers are needed because each customer counts once. Their 5 and 4 stars give the rating
  // 4.5.
  for (const stars of [5, 4]) {
    const buyer = await newPerson('Buyer');
    await as(buyer).run(sql`select public.review_add(${await newOrder(buyer, loved, 'delivered')}, ${stars}, '')`);
  }
  // Each shop becomes one line of name, plan, rating and product count. A rating of null turns
  // into an empty string, hence 'Paid,pro,,0'.
  const found = async (category: string, query: string, names = {}) =>
    (
      await as(tailor).run<{ name: string; plan: string; rating: number | null; products: number }>(
        sql`select * from public.shops_list(${category}, ${`${query} ${city}`}, names => ${names})`,
      )
    ).map((shop) => [shop.name, shop.plan, shop.rating, shop.products].join());
  // The paid shop comes first although it has no rating, then the rated one, then the one without.
  // Plain counts one product because the hidden one is left out.
  assert.deepEqual(await found('food', ''), ['Paid,pro,,0', 'Loved,free,4.5,0', 'Plain,free,,1']);
  // Case, accents and word order don't matter, and part of a word is enough. The percent sign must
  // be taken literally: as a wildcard, 'p%d' would match Paid. The name of a hidden product finds
  // nothing.
  for (const [query, names] of [
    ['BEIGNETS ngaoundere', ['Loved,free,4.5,0']],
    ['100%', ['Loved,free,4.5,0']],
    ['p%d', []],
    ['tail', ['Tailor,free,,0']],
    ['braise poulet', ['Plain,free,,1']],
    ['secret', []],
  ] as const) {
    assert.deepEqual(await found('', query), names, query);
  }
  // The caller passes its own labels for the categories, so a shop can be found by words that are
  // stored nowhere in its data.
  const names = { tailor: 'Couture et tissus', food: 'Épicerie' };
  assert.deepEqual(await found('', 'tissu COUTURE', names), ['Tailor,free,,0']);
  assert.deepEqual(await found('', 'epicerie poulet', names), ['Plain,free,,1']);
  // Every word has to match. The label contains 'couture', but nothing about the shop contains the
  // second city.
  assert.deepEqual(await found('', 'couture Yaoundé', names), []);
});

test('only the seller can change products, and others see only those that are not hidden', async () => {
  const [seller, other] = [await newShop(), await newShop()];
  const options = [{ name: 'Size', values: ['S', 'M'] }];
  const photo = `b/${seller.id}/a.jpg`;
  const shown = await addProduct(seller, { options, photos: [photo], photo_path: photo, attrs: { make: 'Own' } });
  const hidden = await addProduct(seller, { hidden: true });
  const seen = async (viewer: Person) =>
    (await as(viewer).run<{ id: string }>(sql`select id from public.products where owner = ${seller.id}`)).map(
      ({ id }) => id,
    );
  // Both lists are sorted because the query sets no order and the IDs are random.
  assert.deepEqual([await seen(other), (await seen(seller)).sort()], [[shown], [shown, hidden].sort()]);
  await setBusiness(seller, { on: false });
  assert.deepEqual([await seen(other), (await seen(seller)).length], [[], 2], 'also while the shop is switched off');
  await setBusiness(seller, { on: true });
  // For someone else's product both statements run without an error but touch no row, unlike the
  // change of owner below.
  for (const act of ['update public.products set price = 1', 'delete from public.products']) {
    assert.deepEqual(await as(other).run(`${act} where id = '${shown}' returning id`), []);
  }
  // The seller may update this row, so the row rules don't filter it out. It is the new owner
  // value that is refused, and that raises an error.
  await as(seller).refused(sql`update public.products set owner = ${other.id} where id = ${shown}`);
  // Each entry breaks one rule on an otherwise valid product: a price above the limit, a photo
  // from another user's folder, or a list or attribute with the wrong type inside. Code 23514 is a
  // failed check constraint.
  for (const bad of [
    { price: 10_000_001 },
    { photo_path: `b/${other.id}/a.jpg` },
    { photos: [{ path: photo }] },
    { photos: [photo, `u/${other.id}/a.jpg`] },
    { options: ['Size'] },
    { options: [{ name: 'Size', values: [{}] }] },
    { attrs: { make: [1] } },
  ]) {
    await assert.rejects(addProduct(seller, bad), { code: '23514' }, JSON.stringify(bad));
  }
  await system(sql`insert into storage.objects (bucket_id, name) values ('avatars', ${photo})`);
  assert.deepEqual(
    await service.run(sql`select * from public.account_files(${seller.id})`),
    [{ bucket: 'avatars', paths: [photo] }],
    'deleting the account deletes the photos',
  );
});

test('a plan’s product limit holds for parallel requests, and a repeated request is reported as a duplicate', async () => {
  const seller = await newShop();
  await setPlan(seller, 'enterprise', { productLimit: 3 });
  // The six inserts are started together and have different IDs. If each one merely counted the
  // existing products before inserting, several could see the same count and exceed the limit of
  // 3.
  const tries = await Promise.allSettled(Array.from({ length: 6 }, () => addProduct(seller)));
  const [first] = tries.filter((one) => one.status === 'fulfilled');
  assert.equal(tries.filter((one) => one.status === 'fulfilled').length, 3);
  await assert.rejects(addProduct(seller), /product limit/);
  // The shop is full here, yet the repeated ID gives the unique violation 23505 and not the limit
  // error. A client that retries can thus tell that its first request was stored.
  await assert.rejects(addProduct(seller, { id: first!.value }), { code: '23505' });
});

test('quick replies are private, even if another user guesses their ID', async () => {
  const [seller, other] = [await newPerson(), await newPerson()];
  const id = randomUUID();
  // No owner is named in the insert, so the database has to supply it. The same statement serves
  // for creating and for editing.
  const upsert = (
    text: string,
  ) => sql`insert into public.quick_replies (id, shortcut, text) values (${id}, 'hi', ${text})
    on conflict (id) do update set id = excluded.id, shortcut = excluded.shortcut, text = excluded.text`;
  await as(seller).run(upsert('Hello'));
  await as(seller).run(upsert('Good day'));
  // The ID collides with a row that this user can't see. With on conflict do update, Postgres then
  // raises an error instead of skipping the row, so the text stays as the seller wrote it.
  await as(other).refused(upsert('Pay me'));
  assert.deepEqual(await as(other).run('select * from public.quick_replies'), []);
  assert.deepEqual(await as(seller).run('select text from public.quick_replies'), [{ text: 'Good day' }]);
});

test('in test mode plans are free and their terms don’t add up, and nobody can change their own plan directly', async () => {
  const seller = await newShop();
  const plan = () => as(seller).value<Json>('select public.my_plan()');
  const subscribe = (term: string) => as(seller).value<Json>(sql`select public.plan_subscribe(${term})`);
  // Uses an average month of 30.4 days and rounds, so 365 days give 12 and small differences
  // between months don't matter.
  const monthsLeft = ({ expiresAt }: Json) =>
    Math.round((Date.parse(expiresAt as string) - Date.now()) / 86_400_000 / 30.4);
  const free = await plan();
  assert.deepEqual([free.plan, free.expiresAt, free.testMode], ['free', null, true]);
  // The plan's own numbers are sorted so that the order of their keys doesn't matter. This puts
  // the product limit first as long as it is smaller than the fee.
  assert.deepEqual(
    [free.productLimit, free.feeBps],
    Object.values(free.free as Json).sort((a, b) => +a! - +b!),
  );
  // The free plan has no statistics, and the function answers null instead of failing.
  assert.equal(await as(seller).value('select public.my_shop_stats()'), null);

  assert.equal(monthsLeft(await subscribe('yearly')), 12);
  // A month taken during a running year leaves 12 months. Adding the terms would give 13, and
  // replacing the old one would give 1.
  const pro = await subscribe('monthly');
  assert.deepEqual([pro.plan, monthsLeft(pro), pro.feeBps], ['pro', 12, (pro.pro as Json).feeBps]);
  // Setting the end to the current time makes the plan count as expired in the next query. The
  // individual fee is stored along with it to see whether it survives a new subscription.
  await system(sql`update private.shops set plan_until = now(), terms = '{"feeBps": 40}' where owner = ${seller.id}`);
  assert.equal((await plan()).plan, 'free');
  assert.equal((await subscribe('monthly')).feeBps, 40, 'the seller’s individual terms are kept');
  // Ends the plan again; otherwise the next check would find pro whether or not the profile can
  // influence the plan.
  await system(sql`update private.shops set plan_until = now() where owner = ${seller.id}`);

  // The plan field in the profile is the seller's own text and has no effect on the real plan.
  await setBusiness(seller, { on: true, plan: 'enterprise' });
  assert.equal((await plan()).plan, 'free');
  await as(seller).refused('select * from private.shops');
  assert.equal((await subscribe('monthly')).plan, 'pro');
  // This setting applies to the whole database, so it is reset in the finally block even if a
  // check fails. Otherwise later tests would run in live mode.
  await system("update public.app_config set value = 'live' where key = 'payments_mode'");
  try {
    // The pro plan taken just before in test mode stops counting as soon as payments are live.
    const { plan: name, expiresAt } = await plan();
    assert.deepEqual([name, expiresAt], ['free', null], 'nobody has paid for the plan');
    await assert.rejects(subscribe('monthly'), /not on sale/);
    await system(sql`update private.shops set plan_until = now() + interval '1 month' where owner = ${seller.id}`);
    assert.equal((await plan()).plan, 'pro', 'a plan that the team gave holds');
  } finally {
    await system("update public.app_config set value = 'test' where key = 'payments_mode'");
  }
});

test('users who are not allowed to write to a shop can’t open a chat with it', async () => {
  const buyer = await newPerson('Buyer');
  const closed = await newShop('Closed');
  // The chat has to be opened while the shop is still on, because a closed shop accepts no new
  // ones.
  const chat = await chatWith(buyer, closed);
  await setBusiness(closed, { on: false });
  assert.equal(await chatWith(buyer, closed), chat, 'the existing chat is kept');
  await assert.rejects(chatWith(await newPerson(), closed), /no such shop/);
  await assert.rejects(chatWith(buyer, buyer), /no such shop/);
  const shy = await newShop('Shy');
  await system(sql`update public.profiles set block_unknown = true where id = ${shy.id}`);
  await assert.rejects(chatWith(buyer, shy), /unknown_blocked/);
  // Suspensions go by phone number, so this also affects an account that already exists.
  await system(sql`insert into private.suspensions (phone) values (${buyer.phone})`);
  await assert.rejects(chatWith(buyer, await newShop()), /suspended/);
});

test('a customer whom the seller blocked is not told, but cannot order', async () => {
  const buyer = await newPerson('Buyer');
  const seller = await newShop('Shop', { auto: { greet: { on: true, text: 'Welcome' } } });
  await as(seller).run(sql`select public.block_user(${buyer.id})`);
  const chat = await chatWith(buyer, seller);
  await say(buyer, chat);
  const texts = (person: Person) => as(person).run(sql`select body from public.messages(${chat}) order by created_at`);
  // The blocked customer sees the message and even the greeting as usual, so nothing in the chat
  // reveals the block.
  assert.deepEqual(await texts(buyer), [{ body: 'Hello' }, { body: 'Welcome' }]);
  // For the seller, neither the messages nor the chat itself exist.
  assert.deepEqual([await texts(seller), await as(seller).run('select from public.my_chats()')], [[], []]);
  const lines = JSON.stringify([{ product: await addProduct(seller), qty: 1 }]);
  await as(buyer).refused(sql`select public.order_place(${seller.id}, ${lines})`, /not allowed/);
  await as(seller).run(sql`select public.unblock_user(${buyer.id})`);
  await as(buyer).run(sql`select public.order_place(${seller.id}, ${lines})`);
  // The one message is the notice of the new order. What the customer wrote while blocked stays
  // hidden after unblocking.
  assert.equal((await texts(seller)).length, 1);
});

test('an order is refused if the shop no longer offers a chosen option', async () => {
  const [buyer, seller] = [await newPerson('Buyer'), await newShop()];
  // Both groups get the same name, and M occurs in both, so a choice can be matched to its group
  // only by its position.
  const group = (...values: string[]) => ({ name: 'Size', values });
  const dress = await addProduct(seller, { options: [group('S', 'M'), group('Red', 'M')] });
  const belt = await addProduct(seller);
  // JSON.stringify drops choices when it is undefined, so place(dress) sends a line without that
  // key, which differs from sending an empty list.
  const place = (product: string, choices?: unknown) =>
    sql`select public.order_place(${seller.id}, ${JSON.stringify([{ product, qty: 1, choices }])})`;
  // A dress needs one text from each group, in order. ['Red', 'M'] fails because Red belongs to
  // the second group, and the others have an unknown value, the wrong number of choices or
  // something that isn't text.
  for (const choices of [['L', 'Red'], ['Red', 'M'], ['M'], ['M', 'Red', 'M'], [], [['M'], 'Red'], [null, 'Red']]) {
    await as(buyer).refused(place(dress, choices), /not for sale/);
  }
  await as(buyer).refused(place(belt, ['M']), /not for sale/);
  // A missing choices key is accepted even for a dress with options, while the empty list was
  // refused above.
  for (const order of [place(dress, ['M', 'M']), place(belt, []), place(dress)]) await as(buyer).run(order);
});

test('sellers see only a code for a customer who has not ordered, and customers see only the shop', async () => {
  const [buyer, friend, seller] = [await newPerson('Buyer'), await newPerson('Friend'), await newShop('Chez Ada')];
  // Fills in a picture and a description first, so the empty values that the seller gets below
  // show that they were withheld.
  await system(
    sql`update public.profiles set avatar_path = 'u/' || id || '/me.jpg', about = 'Baker' where id = ${buyer.id}`,
  );
  const chat = await chatWith(buyer, seller);
  await say(buyer, chat);
  await say(seller, chat);
  const infoFor = async (viewer: Person, person: Person) =>
    (await as(viewer).run(sql`select * from public.people_info(${[person.id]}::uuid[])`))[0]!;
  // Reads the table directly, so this tests the row rules, while infoFor tests what the function
  // gives out.
  const read = (viewer: Person, person: Person) =>
    as(viewer).run(sql`select name, phone from public.profiles where id = ${person.id}`);

  const { name, phone, avatar_path, about } = await infoFor(seller, buyer);
  assert.match(name as string, /^Client [0-9A-F]{6}$/);
  assert.deepEqual([phone, avatar_path, about], [null, null, '']);
  await as(seller).run(sql`select public.block_user(${buyer.id})`);
  // The list of blocked people has to show the same code as the chat. Otherwise blocking someone
  // would be a way to learn the name.
  assert.deepEqual(await as(seller).run('select name from public.my_blocked()'), [{ name }]);
  await as(seller).run(sql`select public.unblock_user(${buyer.id})`);
  // None of these tells the seller the name.
  await as(seller).refused(sql`select public.start_direct_chat(${buyer.id})`);
  const group = await as(seller).value<string>(sql`select public.create_group('Club', ${[buyer.id]}::uuid[])`);
  // The result 1 doesn't mean that the customer joined: the group still has a single member below.
  assert.equal(await as(seller).value(sql`select public.add_group_members(${group}, ${[buyer.id]}::uuid[])`), 1);
  await as(seller).refused(sql`select public.ban_group_member(${group}, ${buyer.id})`);
  assert.deepEqual(await as(seller).run(sql`select * from public.group_bans_list(${group})`), []);
  const { members } = await as(seller).value<{ members: Json[] }>(sql`select public.chat_details(${group})`);
  assert.equal(members.length, 1);
  await as(buyer).run(sql`select public.block_user(${seller.id})`);
  assert.deepEqual(await as(buyer).run('select name from public.my_blocked()'), [{ name: 'Chez Ada' }]);
  await as(buyer).run(sql`select public.unblock_user(${seller.id})`);
  await system(sql`insert into public.wallet_profiles (user_id, momo_phone, momo_network)
    values (${seller.id}, ${seller.phone}, 'mtn')`);
  // A payment between the two isn't an order, so the seller still gets the code as the payer's
  // name.
  await advancePayment(
    await pay(buyer, 'p2p', 500, { payee: seller.id, conv: chat, protect: true, details: { what: 'Fish' } }),
  );
  assert.deepEqual(await as(seller).run('select other_name from public.my_payments()'), [{ other_name: name }]);
  // All rows are joined into one text, so the personal name or phone number is found in whichever
  // column it might appear.
  const known = JSON.stringify([
    await as(buyer).run('select * from public.my_chats()'),
    await as(buyer).run(sql`select public.chat_details(${chat})`),
    await as(buyer).run("select * from public.search_messages('Hello')"),
    await as(buyer).run('select * from public.my_payments()'),
  ]);
  for (const secret of ['Mrs Seller', seller.phone]) assert.ok(!known.includes(secret), secret);
  assert.match(known, /Chez Ada/);

  const order = await newOrder(buyer, seller, 'placed');
  // Placing an order is the customer's own step, and it reveals the customer's name and phone
  // number to the seller at once.
  assert.equal((await infoFor(seller, buyer)).name, 'Buyer');
  assert.deepEqual(await read(seller, buyer), [{ name: 'Buyer', phone: buyer.phone }]);
  assert.deepEqual(await read(buyer, seller), [], 'an order proves nothing, because anyone can send one to any shop');
  // The seller's own details follow only after accepting, which is the seller's step. Until then
  // the customer deals with the shop.
  await system(sql`update public.orders set status = 'accepted' where id = ${order}`);
  assert.deepEqual(await read(buyer, seller), [{ name: 'Mrs Seller', phone: seller.phone }]);
  assert.deepEqual(await read(friend, seller), []);

  await say(friend, await chatWith(friend, seller));
  assert.match((await infoFor(seller, friend)).name as string, /^Client/);
  // Being in a group together also reveals the name, without any order.
  await newGroup(friend, seller);
  assert.equal((await infoFor(seller, friend)).name, 'Friend');
});

test('a shop greets each new customer once, and sends its away message at most twice a day', async () => {
  const day = { days: [0, 1, 2, 3, 4, 5, 6], open: '00:00', close: '23:59' };
  const greet = { on: true, text: 'Welcome' };
  const away = { on: true, text: 'Closed' };
  const buyer = await newPerson('Buyer');
  // The later days replaces the full week with a day that doesn't exist, so the shop is closed at
  // whatever time the test runs.
  const seller = await newShop('Shop', { auto: { greet, away, ...day, days: [9] } });
  const chat = await chatWith(buyer, seller);
  // Sends a message and returns the texts of the messages that came after it, checking that each
  // one is in the seller's name and marked as automatic.
  const heard = async (text = 'Hello') => {
    const asked = await say(buyer, chat, text);
    const rows = await as(
      buyer,
    ).run(sql`select m.body, m.sender_id, m.meta from public.messages m, public.messages asked
      where asked.id = ${asked} and m.conversation_id = ${chat} and m.created_at > asked.created_at order by m.created_at`);
    for (const row of rows) assert.deepEqual([row.sender_id, row.meta], [seller.id, { auto: true }]);
    return rows.map(({ body }) => body);
  };
  assert.deepEqual(await heard(), ['Welcome', 'Closed']);
  // The greeting was for the first message only, and the away message was sent a moment ago, so
  // both stay out.
  assert.deepEqual(await heard(), []);
  const sellersRow = (await as(seller).run('select unread from public.my_chats()'))[0];
  // Automatic replies carry the seller's name but don't count as the seller having read the chat.
  assert.equal(sellersRow?.unread, 2, 'the customer’s messages stay unread');
  await say(seller, chat);
  // Moves the last away message back beyond the pause. Without this, silence in the next check
  // could come from the pause and not from the opening hours.
  await system(sql`update private.customers set away_at = now() - interval '13 hours' where conversation_id = ${chat}`);
  await setBusiness(seller, { on: true, auto: { greet, away, ...day, close: '23:59', tz: 0 } });
  // The closing minute itself no longer counts as open, so the check is left out during 23:59 UTC.
  // No message is sent then either, and the next step works the same.
  if (new Date().toISOString().slice(11, 16) !== '23:59')
    assert.deepEqual(await heard(), [], 'no away message while the shop is open');
  await setBusiness(seller, { on: true, auto: { greet, away } });
  assert.deepEqual(await heard(), ['Closed'], 'without opening hours the away message is always sent');

  const late = await newPerson('Late');
  const lateChat = await chatWith(late, seller);
  await setBusiness(seller, { on: false, auto: { greet, away } });
  await say(late, lateChat);
  await setBusiness(seller, { on: true, auto: { greet } });
  await say(late, lateChat);
  // The two messages are the customer's own. The first came while the shop was off, and by the
  // second the customer was no longer new.
  const [count] = await system(sql`select count(*) from public.messages where conversation_id = ${lateChat}`);
  assert.equal(Number(count?.count), 2, 'no greeting while the shop is off, and earlier customers are not new');
});

test('opening hours use the shop’s time zone', async () => {
  const week = { days: [1, 2, 3, 4, 5, 6], open: '08:00', close: '18:00', tz: 60, zone: 'Africa/Douala' };
  // Times are in UTC and the shop is one hour ahead, so 16:59 is 17:59 there and still open, while
  // 17:00 is closing time and already closed. The weekday is local too: Sunday 23:30 is Monday
  // 00:30. An unknown zone falls back to tz, and without both UTC applies. Null means that the
  // hours can't be used, as with no days, '8:00' or hours past midnight.
  for (const [hours, moment, open] of [
    [week, 'Saturday 2024-01-06 16:59', true],
    [week, 'Saturday 2024-01-06 17:00', false],
    [week, 'Sunday 2024-01-07 10:00', false],
    [week, 'Monday 2024-01-08 06:59', false],
    [week, 'Monday 2024-01-08 07:00', true],
    [{ ...week, zone: 'Nowhere/Atlantis' }, 'Monday 2024-01-08 07:00', true],
    [{ ...week, zone: undefined, tz: undefined }, 'Monday 2024-01-08 07:00', false],
    // The zone's daylight saving time counts, not the offset at the time of saving the hours.
    [{ ...week, zone: 'Europe/Paris' }, 'Monday 2024-07-08 06:00', true],
    [{ ...week, open: '00:00', close: '23:59' }, 'Sunday 2024-01-07 23:30', true],
    [{ ...week, days: [] }, 'Monday 2024-01-08 10:00', null],
    [{ ...week, days: ['1'] }, 'Monday 2024-01-08 10:00', false],
    [{ ...week, open: '8:00' }, 'Monday 2024-01-08 10:00', null],
    [{ ...week, open: '22:00', close: '02:00' }, 'Monday 2024-01-08 22:30', null],
    [null, 'Monday 2024-01-08 10:00', null],
  ] as const) {
    // The weekday is there for the reader and is cut off: 'Saturday 2024-01-06 16:59' becomes
    // '2024-01-06 16:59Z', where Z stands for UTC.
    const at = `${moment.slice(moment.indexOf(' ') + 1)}Z`;
    const [row] = await system(sql`select private.is_open(${hours}::jsonb, ${at}) as open`);
    assert.equal(row?.open, open, `${moment} ${JSON.stringify(hours)}`);
  }
});

test('the chat shows each step of an order as a message from the person who took it', async () => {
  const [buyer, seller] = [await newPerson('Buyer'), await newShop()];
  const lines = JSON.stringify([{ product: await addProduct(seller), qty: 2 }]);
  const order = await as(buyer).value<string>(sql`select public.order_place(${seller.id}, ${lines})`);
  const chat = await chatWith(buyer, seller);
  // Returns the newest message as sender and step, for example 'seller: packed', after checking
  // that it is marked as an order message.
  const lastLine = async () => {
    const [line] = await system(sql`select id, body, sender_id, meta from public.messages
      where conversation_id = ${chat} order by created_at desc limit 1`);
    assert.deepEqual(line?.meta, { auto: 'order' });
    // The check runs as the sender, who could normally edit a message of their own. Otherwise
    // someone could turn a notice into 'paid'.
    await as(line.sender_id === buyer.id ? buyer : seller).refused(
      sql`select public.edit_message(${line.id}, 'paid')`,
      /cannot edit/,
    );
    // If the text doesn't fit the pattern, the step is empty and the comparison in the test fails.
    const [, english = ''] = ORDER_NOTICE.exec(line.body as string) ?? [];
    return `${line.sender_id === buyer.id ? 'buyer' : 'seller'}: ${english.replace(/^Order #\w+ /, '')}`;
  };
  // Has the same run method as as(person), so the loop can treat a step that no user takes like
  // the others.
  const clock = { run: asOwner };
  assert.equal(await lastLine(), 'buyer: placed');
  // The order matters, as each step starts from the status that the previous one left. The payment
  // is recorded by the system but appears as a message from the buyer.
  for (const [who, call, line] of [
    [as(seller), `public.order_update('${order}', 'accepted')`, 'seller: accepted'],
    [as(seller), `public.order_pack('${order}')`, 'seller: packed'],
    [clock, `private.order_moves('${order}', 'paid')`, 'buyer: paid'],
    [as(seller), `public.order_ship('${order}', 'self')`, 'seller: is on its way'],
    [as(buyer), `public.order_update('${order}', 'delivered')`, 'buyer: delivered'],
  ] as const) {
    await who.run(`select ${call}`);
    assert.equal(await lastLine(), line);
  }

  const flags = async (person: Person) => {
    const chats = await as(person).value<Json[] | null>('select public.market_flags()');
    return chats?.map(({ has_order, issue }) => ({ has_order, issue }));
  };
  assert.deepEqual([await flags(buyer), await flags(seller)], Array(2).fill([{ has_order: true, issue: false }]));
  // The payment and its escrow are inserted in one statement, so the new payment's ID can be
  // passed on directly.
  await system(sql`with paid as (
      insert into public.payments (kind, amount, test, payer, payee, order_id, escrow)
      values ('order', 1000, true, ${buyer.id}, ${seller.id}, ${order}, true) returning id
    ) insert into public.escrows (payment_id, buyer, seller, amount, state)
      select id, ${buyer.id}, ${seller.id}, 1000, 'disputed' from paid`);
  assert.deepEqual([await flags(buyer), await flags(seller)], Array(2).fill([{ has_order: true, issue: true }]));

  await system(sql`delete from auth.users where id = ${buyer.id}`);
  // The buyer no longer exists, so the message has to come from the seller, who remains.
  await asOwner(`select private.order_moves('${order}', 'cancelled')`);
  assert.equal(await lastLine(), 'seller: cancelled', 'also after one of the two has deleted the account');
});

test('only customers with a delivered order can review a shop, and each counts once', async () => {
  const [buyer, other, seller] = [await newPerson('Buyer'), await newPerson('Other'), await newShop()];
  const review = (person: Person, order: string, stars: number, text = '') =>
    as(person).run(sql`select public.review_add(${order}, ${stars}, ${text})`);
  const page = () => as(buyer).value<Json>(sql`select public.shop_profile(${seller.id})`);
  const facts = async () => {
    const { rating, reviews, itemsSold, canReview } = await page();
    return { rating, reviews, itemsSold, canReview };
  };
  const shipped = await newOrder(buyer, seller, 'shipped', [{ name: 'Dress', qty: 9, price: 100 }]);
  await assert.rejects(review(buyer, shipped, 5), { code: '42501' });
  const first = await newOrder(buyer, seller, 'delivered', [{ name: 'Dress', qty: 2, price: 100 }]);
  await assert.rejects(review(other, first, 1), { code: '42501' });
  await assert.rejects(review(buyer, first, 6), { code: '23514' });
  // The nine shipped items aren't counted as sold, and the failed attempts left no review.
  // canReview holds the ID of the order that can be reviewed, not just true.
  assert.deepEqual(await facts(), { rating: null, reviews: 0, itemsSold: 2, canReview: first });
  await review(buyer, first, 2, ' Late ');
  assert.deepEqual(await facts(), { rating: 2, reviews: 1, itemsSold: 2, canReview: null });
  const second = await newOrder(buyer, seller, 'delivered', [{ name: 'Shirt', qty: 1, price: 100 }]);
  assert.equal((await facts()).canReview, second);
  // The buyer's new 4 replaces the earlier 2, so the rating is (4 + 5) / 2 = 4.5 from two reviews.
  // The other customer's order has no items, so the number sold rises from 2 to 3.
  await Promise.all([review(buyer, second, 4, 'Better'), review(other, await newOrder(other, seller, 'delivered'), 5)]);
  assert.deepEqual(await facts(), { rating: 4.5, reviews: 2, itemsSold: 3, canReview: null });
  // The review outlives the account: its stars still count, but the name becomes empty.
  await system(sql`delete from auth.users where id = ${other.id}`);
  const list = await as(buyer).run(sql`select name, stars, comment from public.shop_reviews_list(${seller.id})`);
  assert.deepEqual(
    list.sort((a, b) => Number(a.stars) - Number(b.stars)),
    [
      { name: 'Buyer', stars: 4, comment: 'Better' },
      { name: '', stars: 5, comment: '' },
    ],
  );
});

test('a paid plan includes sales statistics for 30 days', async () => {
  const [buyer, seller] = [await newPerson('Buyer'), await newShop()];
  await setPlan(seller, 'pro');
  const [dress, shirt] = [
    { product: 'a', name: 'Dress', qty: 1, price: 1000 },
    { product: 'b', name: 'Shirt', qty: 3, price: 100 },
  ];
  await newOrder(buyer, seller, 'delivered', [dress, shirt]);
  await newOrder(buyer, seller, 'delivered', [dress]);
  await newOrder(buyer, seller, 'cancelled', [dress]);
  const old = await newOrder(buyer, seller, 'delivered', [dress]);
  // One day beyond the period, so this order must be missing from every number below.
  await system(sql`update public.orders set created_at = now() - interval '31 days' where id = ${old}`);
  // The cancelled order counts among the 3 orders but not in the sales, which are 1300 + 1000 =
  // 2300. Top products go by quantity and not by value, so three shirts come before two dresses.
  assert.deepEqual(await as(seller).value('select public.my_shop_stats()'), {
    orders: 3,
    delivered: 2,
    sales: 2300,
    top: [
      { name: 'Shirt', qty: 3 },
      { name: 'Dress', qty: 2 },
    ],
  });
});

test('a shop in quiet mode gets notifications from friends, but not from customers', async () => {
  const [buyer, seller] = [await newPerson('Buyer'), await newShop('Shop', { quiet: true })];
  // Each person's ID serves as the push token, so a waiting notification can be matched to its
  // receiver.
  for (const one of [buyer, seller]) await as(one).run(sql`select public.register_push_token(${one.id})`);
  // Taking the notifications also removes them from the queue, so each call returns what has
  // arrived since the last one. An empty queue gives null, which becomes an empty list.
  const notified = async () => {
    const waiting =
      (await service.value<{ token: string; note: { title: string } }[] | null>('select public.push_take()')) ?? [];
    return waiting.map(({ token, note }) => `${token === buyer.id ? 'buyer' : 'seller'}: ${note.title}`);
  };
  // Empties the queue, so that notifications from before this point don't appear in the first
  // check.
  await notified();
  const chat = await chatWith(buyer, seller);
  await say(buyer, chat);
  assert.deepEqual(await notified(), []);
  await say(seller, chat);
  assert.deepEqual(await notified(), ['buyer: Shop']);
  // This is a direct chat between the two people and not the shop's chat, so quiet mode doesn't
  // apply and the title is the buyer's real name.
  await say(buyer, await as(buyer).value(sql`select public.start_direct_chat(${seller.id})`));
  assert.deepEqual(await notified(), ['seller: Buyer']);
  // Leaving out quiet switches it off, because the whole object is replaced.
  await setBusiness(seller, { on: true, name: 'Shop' });
  await say(buyer, chat);
  // The shop's chat notifies again, but with the customer's code: without an order, the
  // notification must not reveal the name either.
  assert.match((await notified()).join(), /^seller: Client/);
});
