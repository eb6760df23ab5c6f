import assert from 'node:assert/strict';
import { test } from 'node:test';
import { as, newPerson, type Person, service, sql, system, visitor } from './harness';

const appsOf = async (person: Person) =>
  (await as(person).run('select slug from public.mini_apps where approved order by slug')).map((one) => one.slug);

test('a mini app is visible only to its owner and the team until it is approved', async () => {
  const [partner, admin, somebody] = [await newPerson('Partner'), await newPerson('Admin'), await newPerson()];
  await system(sql`insert into private.staff (user_id) values (${admin.id})`);
  const add = (url: string) =>
    sql`insert into public.mini_apps (slug, name, url, owner) values ('bus', 'Bus', ${url}, ${partner.id})`;
  await as(partner).refused(add('https://bus.example'));
  await as(admin).refused(add('http://bus.example'), '23514');
  await as(admin).refused(add('javascript:alert(1)'), '23514');
  await as(admin).run(add('https://bus.example/app'));

  const finds = async (person: Person) =>
    (await as(person).run("select from public.mini_apps where slug = 'bus'")).length === 1;
  assert.deepEqual([await finds(partner), await finds(admin), await finds(somebody)], [true, true, false]);
  const approve = "update public.mini_apps set approved = true where slug = 'bus' returning id";
  assert.deepEqual([(await as(partner).run(approve)).length, (await as(admin).run(approve)).length], [0, 1]);
  assert.equal(await finds(somebody), true);
  await visitor.refused('select * from public.mini_apps');
  await as(admin).run("delete from public.mini_apps where slug = 'bus'");
});

test('sample mini apps are listed only while payments are in test mode, the tontines always', async () => {
  const ada = await newPerson('Ada');
  const all = ['events', 'food', 'taxi', 'tontine'];
  const setMode = (mode: string) =>
    system(sql`update public.app_config set value = ${mode} where key = 'payments_mode'`);
  assert.deepEqual(await appsOf(ada), all);
  await setMode('live');
  assert.deepEqual(await as(ada).run('select slug from public.mini_apps'), [{ slug: 'tontine' }]);
  await setMode('test');
  assert.deepEqual(await appsOf(ada), all);
});

test('nobody can raise their own daily AI limit', async () => {
  const ada = await newPerson('Ada');
  for (const statement of [
    sql`select public.ai_take(${ada.id})`,
    sql`select public.ai_give_back(${ada.id}, current_date)`,
    'delete from private.ai_uses',
  ]) {
    await as(ada).refused(statement);
  }
  await system(sql`insert into private.suspensions (phone) values (${ada.phone})`);
  assert.equal(await service.value(sql`select public.ai_take(${ada.id})`), null);
});
