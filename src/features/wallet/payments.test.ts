import en from '@/i18n/en';
import type { PayBody } from '@/messages/contents';
import { person as anyPerson, type Person, textOf } from '../../../tests/support/testPeople';
import { network, until } from '../../../tests/support/testPhone';
import type { PayRequest } from './pay';

const more = () => ({
  account: require('./account') as typeof import('./account'),
  carry: require('./carryOut') as typeof import('./carryOut'),
  errors: require('./payErrors') as typeof import('./payErrors'),
  history: require('./history') as typeof import('./history'),
  live: require('./liveRows') as typeof import('./liveRows'),
  prefs: require('@/foundation/stores/prefs') as typeof import('@/foundation/stores/prefs'),
  outbox: require('@/messaging/outbox/outbox') as typeof import('@/messaging/outbox/outbox'),
  pay: require('./pay') as typeof import('./pay'),
  payments: require('./payments') as typeof import('./payments'),
  requested: require('./payRequested') as typeof import('./payRequested'),
  untold: require('./untold') as typeof import('./untold'),
});
type App = Person<ReturnType<typeof more>>;

beforeEach(() => {
  jest.spyOn(console, 'warn').mockImplementation();
});

async function twoPeople() {
  const [awa, ben] = [await anyPerson('Awa', { more }), await anyPerson('Ben', { more })];
  await awa.outbox.startOutbox();
  return { awa, ben, conv: await awa.chats.startChat(ben.id) };
}

const toBen = (ben: App, conv: string): PayRequest => ({
  kind: 'p2p',
  title: 'Send money',
  payee: ben.id,
  conv,
  mid: crypto.randomUUID(),
  details: { note: 'For the taxi' },
});
const give = (app: App, request: PayRequest, amount = 2500) =>
  app.carry.carryOut(request, { amount, fromPhone: app.phone }, () => {});
const moneyIn = async (app: App, conv: string) =>
  (await app.messages.loadMessages(conv)).filter(({ kind }) => kind === 'money');

test('However many answers get lost, a payment is made once and its chat hears of it once', async () => {
  const { awa, ben, conv } = await twoPeople();
  await ben.account.saveWallet(ben.id, { momo_phone: ben.phone, momo_network: 'mtn' });
  // The start arrives but its answer does not, and neither does the next question.
  const fates = ['unanswered', 'unsent'] as const;
  let asked = 0;
  network.disturb((address) => (address.includes('ruzu-pay') ? fates[asked++] : undefined));
  const request = toBen(ben, conv);
  const payment = await give(awa, request);
  expect(payment).toMatchObject({ status: 'completed', test: true, amount: 2500 });

  const [told, ...others] = await until(async () => {
    const found = await moneyIn(ben, conv);
    return found.length > 0 && found;
  });
  expect(others).toEqual([]);
  expect(told!.id).toBe(request.mid);
  expect(JSON.parse(told!.body)).toEqual({ pid: payment.id, amount: 2500, test: true, note: 'For the taxi' });
  expect(await ben.history.getPayment(payment.id)).toMatchObject({ payer: awa.id, payee: ben.id, mid: request.mid });
  expect(await awa.history.myPayments()).toHaveLength(1);
}, 60_000);

test('A shop that asks for money gets it with protection, and what it asked for counts as paid', async () => {
  const { awa, ben, conv } = await twoPeople();
  await ben.account.saveWallet(ben.id, { momo_phone: ben.phone, momo_network: 'mtn' });
  const shop = { business: { on: true, name: 'Kitchen' } };
  await ben.backend.supabase.from('profiles').update(shop).eq('id', ben.id).throwOnError();
  const body: PayBody = { amount: 2500, network: 'mtn', phone: ben.phone };
  await ben.messages.sendMessage(textOf(conv, JSON.stringify(body), { kind: 'pay' }));
  const [wish] = await awa.messages.loadMessages(conv);

  await awa.requested.payRequested(wish!, { body, isGroup: false, t: en });
  const { request } = awa.pay.openPayment.get()!;
  expect(await give(awa, { ...request, details: { what: 'Ndolé' } })).toMatchObject({ status: 'held' });
  await until(async () => (await moneyIn(ben, conv)).length);
  const marks = await until(async () => {
    const { data } = await ben.backend.supabase.from('pay_marks').select('message_id,paid_by');
    return data?.length && data;
  });
  expect(marks).toEqual([{ message_id: wish!.id, paid_by: awa.id }]);
}, 60_000);

test('A payment that was approved while the phone had ended the app is told at the next start', async () => {
  const { awa, ben, conv } = await twoPeople();
  await ben.account.saveWallet(ben.id, { momo_phone: ben.phone, momo_network: 'mtn' });
  const request = toBen(ben, conv);
  const pid = await awa.payments.createPayment({ ...request, amount: 500, fromPhone: awa.phone });
  awa.untold.noteUntold({ pid, uid: awa.id, conv, mid: request.mid! });
  await awa.payments.askService('start', pid);
  awa.prefs.flushPrefs();

  const later = await awa.restart();
  await later.keys.loadKeys(awa.id);
  await later.outbox.startOutbox();
  expect(await moneyIn(ben, conv)).toEqual([]);
  later.untold.tellLate(awa.id);
  await until(async () => (await moneyIn(ben, conv)).length === 1);
}, 60_000);

test('A refused payment says why, and nothing is told', async () => {
  const { awa, ben, conv } = await twoPeople();
  const refusal = await give(awa, toBen(ben, conv)).catch((error) => error);
  expect(awa.errors.payProblem(refusal)).toBe('payErrNoWallet');
  await ben.account.saveWallet(ben.id, { momo_phone: ben.phone, momo_network: 'mtn' });

  // Frozen between making the payment and starting it: the service itself refuses.
  const request = { ...toBen(ben, conv), amount: 900, fromPhone: awa.phone };
  const id = await awa.payments.createPayment(request);
  await awa.account.freezeWallet();
  const refused = await awa.payments.runPayment(id).catch((error) => error);
  expect([refused.refused, awa.errors.payProblem(refused)]).toEqual([true, 'payErrFrozen']);
  expect(await moneyIn(awa, conv)).toEqual([]);
});

test('Without an answer no payment counts as a try, and the next one asks again', async () => {
  const awa = await anyPerson('Awa', { more });
  network.disturb((address) => (address.includes('app_config') ? 'unsent' : undefined));
  expect(await awa.payments.paymentsMode()).toBe('live');
  network.disturb();
  expect(await awa.payments.paymentsMode()).toBe('test');
});

test.each([
  ['wallet frozen', 'payErrFrozen'],
  ['over your limit, and the daily limit', 'payErrPerLimit'],
  ['daily limit', 'payErrLimit'],
  ['daily limit for numbers', 'pnMax'],
  ['blocked: nobody to pay', 'payErrBlocked'],
  ['order cannot be paid', 'payErrOrder'],
  ['NETWORK request failed', 'offline'],
  ['Wallet frozen', 'payErrFailed'],
  ['payment failed', 'payErrFailed'],
])('"%s" is told as %s', (message, text) => {
  const { payProblem } = jest.requireActual<typeof import('./payErrors')>('./payErrors');
  expect([payProblem(new Error(message)), payProblem({ message })]).toEqual([text, text]);
});

test('What an open chat hears of its payments needs no channel more; all else is told on one', async () => {
  const { awa, ben, conv } = await twoPeople();
  await ben.account.saveWallet(ben.id, { momo_phone: ben.phone, momo_network: 'mtn' });
  const request = { ...toBen(ben, conv), amount: 700, fromPhone: awa.phone };
  const id = await awa.payments.createPayment(request);
  const open = () => ben.backend.supabase.getChannels().filter(({ topic }) => topic.includes('wallet-live')).length;

  const heard: (string | null)[] = [];
  const stop = ben.live.watchRow('payments', id, (row) => heard.push(row && (row as { status: string }).status), conv);
  // Null: from now on nothing is missed.
  await until(() => heard.includes(null));
  expect(open()).toBe(1);
  await awa.payments.runPayment(id);
  await until(() => heard.includes('completed'));

  const close = ben.live.moneyFeed.opened!(conv);
  await until(() => open() === 0);
  const stopEscrow = ben.live.watchRow('escrows', id, () => {});
  const stopOther = ben.live.watchRow('payments', id, () => {}, 'another chat');
  await until(() => open() === 1);
  stopOther();
  await until(() => open() === 0);
  close();
  await until(() => open() === 1);
  stopEscrow();
  stop();
  await until(() => open() === 0);
}, 60_000);
