/** Helpers for tests that need payments in test mode. */
import assert from 'node:assert/strict';
import { randomUUID } from 'node:crypto';
import { as, newPerson, type Person, service, sql, system } from './harness';

/** A user with mobile money, and with a shop if `business` is given. */
export async function payable(name = 'Somebody', business?: Record<string, unknown>): Promise<Person> {
  const person = await newPerson(name, business && { business });
  await as(person).run(
    sql`insert into public.wallet_profiles (user_id, momo_phone, momo_network) values (${person.id}, ${person.phone}, 'mtn')`,
  );
  return person;
}
export const shop = () => payable('Shop', { on: true, name: 'A shop' });

interface Wish {
  payee?: string;
  details?: object;
  conv?: string;
  mid?: string;
  oid?: string;
  protect?: boolean;
}
export const create = (
  kind: string,
  amount: number,
  { payee, details = {}, conv, mid, oid, protect = false }: Wish = {},
) =>
  sql`select public.pay_create(${kind}, ${amount}, payee => ${payee}, details => ${details}::jsonb, conv => ${conv},
    mid => ${mid}, oid => ${oid}, protect => ${protect})`;
export const act = (action: string, pid: string) => sql`select public.pay_act(${action}, ${pid})`;

export async function pay(payer: Person, ...wish: Parameters<typeof create>): Promise<string> {
  const pid = await as(payer).value<string>(create(...wish));
  await as(payer).run(act('start', pid));
  return pid;
}

/** Makes a payment's timers older and processes it. In test mode each step takes five seconds. */
export async function advancePayment(pid: string, time = '5 seconds') {
  await system(sql`update private.transfers set next_at = next_at - ${time}::interval where payment_id = ${pid}`);
  await system(
    sql`update public.escrows set release_after = release_after - ${time}::interval where payment_id = ${pid}`,
  );
  await service.run(sql`select public.pay_turn(${pid})`);
}

export async function statusOf(pid: string) {
  const [row] = await system<{ status: string; state: string | null }>(
    sql`select p.status, e.state from public.payments p left join public.escrows e on e.payment_id = p.id where p.id = ${pid}`,
  );
  return row!.state ? `${row!.status}, ${row!.state}` : row!.status;
}

/** A payment that is held until the buyer confirms. */
export async function held(buyer: Person, seller: Person, amount = 10_000) {
  const pid = await pay(buyer, 'p2p', amount, { payee: seller.id, protect: true, details: { what: randomUUID() } });
  await advancePayment(pid);
  assert.equal(await statusOf(pid), 'held, held');
  return pid;
}
