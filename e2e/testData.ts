/** Test data that uses every feature once, for tests that need real data on every screen. */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { pageScript } from '../tests/pageScript.ts';
import type * as Script from './testData.page.ts';
import type { World } from './world.ts';

declare const facilities: typeof Script;

type Service = Exclude<keyof typeof Script, 'newGroup'>;

/** A person with an account in their own browser, without the app on the screen. */
class Resident {
  id = '';
  phone = '';
  readonly page: Page;
  readonly name: string;
  constructor(page: Page, name: string) {
    this.page = page;
    this.name = name;
  }

  async do<Name extends Service>(
    name: Name,
    ...args: Parameters<(typeof Script)[Name]>
  ): Promise<Awaited<ReturnType<(typeof Script)[Name]>>> {
    try {
      return (await this.page.evaluate(
        ([name, args]) => (facilities[name as 'ask'] as (...all: unknown[]) => Promise<unknown>)(...args),
        [name, args] as const,
      )) as Awaited<ReturnType<(typeof Script)[Name]>>;
    } catch (error) {
      throw new Error(`${this.name} could not ${name} ${JSON.stringify(args)}`, { cause: error });
    }
  }

  ask = <T = string>(procedure: string, args?: object): Promise<T> => this.do('ask', procedure, args) as Promise<T>;
}

async function createResident(world: World, script: string, name: string): Promise<Resident> {
  const resident = new Resident(await world.bare(script), name);
  Object.assign(resident, await resident.do('signUp', name));
  await resident.do('openWallet', resident.id, resident.phone);
  return resident;
}

const fines = {
  p_fine_mode: 'fixed',
  p_fine_value: 500,
  p_grace_hours: 24,
  p_fine_absent: 300,
  p_fine_late_meeting: 0,
};
const tontine = (p_name: string, p_emoji: string) => ({
  p_name,
  p_emoji,
  p_amount: 10_000,
  p_freq: 'weekly',
  p_max: 10,
  p_order: 'join',
  p_note: 'Be on time',
  p_start: new Date(Date.now() + 3 * 86_400_000).toISOString(),
  p_max_hands: 1,
  p_max_mult: 1,
  ...fines,
});

/** Awa has used every feature and is a team member. Bih sells, Cam buys, and both know Awa. */
export async function createTestData(world: World) {
  const script = await pageScript('e2e/testData.page.ts');
  const [awa, bih, cam] = (await Promise.all(
    ['Awa Ngono', 'Bih Fon', 'Cam Ebong'].map((name) => createResident(world, script, name)),
  )) as [Resident, Resident, Resident];
  const code = readFileSync(join(world.data, 'team-code.txt'), 'utf8').trim();
  await awa.ask('claim_admin', { code });
  await awa.do('disputeKey');

  const chats = async () => {
    const chat = await awa.do('startChat', bih.id);
    const [first] = await bih.do('say', chat, [
      { body: 'Did the bus leave on time?' },
      { body: 'The timetable is at https://example.com/timetable' },
      { body: 'Almost there!', photo: '🚌' },
      { kind: 'poll', body: { q: 'Where do we eat?', o: ['Rice house', 'Fish market'], multi: false } },
    ]);
    await awa.do('say', chat, [{ body: 'Twenty minutes late, as always 😅' }]);
    await awa.do('starMessages', [{ id: first!, conversation_id: chat }]);
    await bih.do('missedCall', chat);
    const away = await awa.do('startChat', cam.id);
    await cam.do('say', away, [{ body: 'Training is at five today' }]);
    await awa.do('setChatPrefs', away, awa.id, { archived: true });
    const list = await awa.do('broadcastList', 'Customers', [bih.id, cam.id]);
    await awa.ask('report_create', { p_target: cam.id, p_conv: away, p_category: 'spam', p_why: 'Too many adverts' });
    return { chat, first: first!, list };
  };

  const groups = async () => {
    const group = await awa.ask('create_group', { title: 'Market women', members: [bih.id] });
    await awa.ask('set_approve_joins', { conv: group, on_off: true });
    const invite = await awa.ask('group_invite_code', { conv: group });
    await cam.ask('join_group_v2', { code: invite });
    const gone = await awa.ask('create_group', { title: 'Choir', members: [bih.id, cam.id] });
    await awa.ask('ban_group_member', { conv: gone, member: cam.id });
    const community = await awa.ask('create_community', { title: 'Bonamoussadi', about: 'All of the quarter' });
    await awa.ask('add_group_to_community', { cid: community, conv: group });
    const theirs = await bih.ask('create_group', { title: 'Sunday kitchen', members: [cam.id] });
    await bih.do('say', group, [{ body: 'Who is coming on Sunday?' }]);
    return { group, gone, community, invite: await bih.ask('group_invite_code', { conv: theirs }) };
  };

  const news = async () => {
    const channel = await awa.do('channel', 'Radio Bonamoussadi', 'News of the quarter', [
      ['The bridge is open again.'],
      ['The new market hall', '🏬'],
    ]);
    await bih.do('followChannel', channel);
    await awa.ask('add_channel_admin', { ch: channel, person: bih.id });
    await awa.do('status', 'Good morning, Douala!', [bih.id, cam.id]);
    await bih.do('status', 'Fresh from the sea', [awa.id], '🐟');
    return channel;
  };

  const market = async () => {
    const open = { category: 'food' as const, city: 'Douala', quarter: 'Akwa', phone: '' };
    const offer = (name: string, price: number, what: string) => ({
      name,
      price,
      description: 'Made this morning',
      pictures: [[what, '#F6E2D8', '#B2432A']] as [string, string, string][],
    });
    const [mine] = await awa.do('openShop', awa.id, { name: 'Awa’s kitchen', ...open }, [
      offer('Ndolé', 3500, '🍲'),
      offer('Plantain chips', 500, '🍌'),
    ]);
    await awa.ask('plan_subscribe', { which_term: 'monthly' });
    const [theirs] = await bih.do('openShop', bih.id, { name: 'Bih Couture', ...open, category: 'fashion' }, [
      offer('Wax print dress', 15_000, '👗'),
    ]);
    const buy = async (buyer: Resident, seller: Resident, product: string, amount: number) => {
      const lines = [{ product, qty: 1 }];
      const oid = await buyer.ask('order_place', { seller_id: seller.id, lines, note: '', address: 'Rue Joffre' });
      const payment = await buyer.do('pay', { pay_kind: 'order', amount, payee: seller.id, oid, protect: true });
      return { oid, payment };
    };
    const [sold, { oid: order }] = await Promise.all([buy(cam, awa, mine!, 3500), buy(awa, bih, theirs!, 15_000)]);
    await cam.ask('escrow_dispute', { pid: sold.payment, reason: 'It came cold' });
    const marketChat = await cam.ask('start_business_chat', { seller: awa.id });
    return { mine: mine!, theirs: theirs!, order, sold: sold.oid, marketChat };
  };

  const savings = async () => {
    const tid = await awa.ask('tontine_create', tontine('Market women', '🤝'));
    const { tontine: made } = await awa.ask<{ tontine: { code: string } }>('tontine_view', { tid });
    for (const one of [bih, cam]) await one.ask('tontine_join', { p_code: made.code });
    await awa.ask('tontine_start_now', { tid });
    const { mine } = await bih.ask<{ mine: { id: string }[] }>('tontine_view', { tid });
    const help = await bih.ask('tontine_sponsor_code', { did: mine[0]!.id });
    const other = await bih.ask('tontine_create', tontine('Taxi drivers', '🚕'));
    const { tontine: open } = await bih.ask<{ tontine: { code: string } }>('tontine_view', { tid: other });
    return { tid, help, join: open.code };
  };

  const rest = async () => {
    const mine = await awa.do('stickers', 'Faces', ['😀', '😎', '🥳']);
    const theirs = await bih.do('stickers', 'Fruit', ['🍍', '🥭']);
    const link = await bih.ask('call_link_new', { p_video: true, p_title: 'Family meeting' });
    const { qr } = await cam.do('startLink', 'Browser');
    const sale = await bih.ask('pay_code_sale', { p_amount: 700, p_note: 'Two loaves' });
    return { pack: mine.id, packLink: theirs.link, callLink: link, qr, sale };
  };

  // The embedded backend handles one query at a time, but the browsers can encrypt and draw in parallel.
  const [talk, circles, channel, shops, round, other] = await Promise.all([
    chats(),
    groups(),
    news(),
    market(),
    savings(),
    rest(),
  ]);
  await awa.ask('admin_announce', { title: 'Holiday', body: 'The team is back on Monday.' });
  return { awa, bih, cam, channel, ...talk, ...circles, ...shops, ...round, ...other };
}

export type TestData = Awaited<ReturnType<typeof createTestData>>;
