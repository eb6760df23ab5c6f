/*
 * Provokes failing queries and checks that the database stays usable, with neither rows nor roles
 * left over from them. `state` is the common check: it runs one query as another role and counts
 * the rows of a small table, which must still hold only the row inserted during setup.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { type TestBackend, testBackend } from './harness.ts';

const visitor = { role: 'anon' } as const;
let backend: TestBackend;

before(async () => {
  backend = await testBackend({ migrations: 'none', functions: 'none' });
  await backend.db.asOwner(`
    create table public.marks (id int);
    grant select, insert on public.marks to anon;
    insert into public.marks values (1)`);
});
after(() => backend.close());

const state = async () => {
  const [rows] = await backend.db.asCaller({ role: 'service_role' }, 'select current_user::text as me');
  const [marks] = await backend.db.system('select count(*) as marks from public.marks');
  return { ...rows![0], ...marks };
};

test('the database keeps working after thousands of failed queries', async () => {
  for (let i = 0; i < 12_000; i++) await assert.rejects(backend.db.asCaller(visitor, 'select 1 / 0'));
  assert.deepEqual(await state(), { me: 'service_role', marks: 1 });
});

test('a query that exhausts the stack is rolled back, and the next query runs with its own role', async () => {
  // The stack runs out at different stages: while the literal is parsed, while a row is read, and
  // inside a block whose handler catches only another error.
  const queries = [
    `select '${'['.repeat(50_000)}'::json`,
    `select repeat('[', 50000 + id)::json from public.marks`,
    `do $$ begin perform repeat('[', 50000)::json; exception when division_by_zero then null; end $$`,
  ];
  for (const query of queries) {
    // Both queries are started before either is awaited, so the second is already pending when the
    // first fails. The inserted 2 must vanish, which keeps the count at 1.
    const asked = backend.db.asCaller(visitor, `insert into public.marks values (2); ${query}`);
    const next = backend.db.asCaller(visitor, 'select current_user::text as me');
    await assert.rejects(asked, { code: '54001' }, query.slice(0, 60));
    assert.deepEqual(await next, [[{ me: 'anon' }]]);
    assert.deepEqual(await state(), { me: 'service_role', marks: 1 });
  }
});
