import { act, cleanup, render, screen, waitFor } from '@testing-library/react';
import type { ReactElement } from 'react';
import { setActiveUid } from '@/foundation/stores/account';
import en from '@/i18n/en';
import { LanguageProvider } from '@/i18n/engine';
import { setOpenChat } from '@/messaging/list/chatInSight';
import type { Message } from '@/messaging/types';
import { openRequest, requestMoney } from './inChat';
import { MoneyBubble } from './MoneyBubble';
import { PayBubble } from './PayBubble';
import { closePayment, openPayment } from './pay';
import { noteRequestPayment } from './requestPayments';

afterEach(cleanup);

const show = async (bubble: ReactElement) => {
  const { container } = await act(async () => render(<LanguageProvider>{bubble}</LanguageProvider>));
  return container.textContent;
};
const sent = (kind: string, body: string) =>
  ({ id: 'm', conversation_id: 'c', sender_id: 'ben', kind, body, created_at: '2026-01-01T10:00:00Z' }) as Message;
const request = (more: object = {}) =>
  JSON.stringify({ amount: 4000, network: 'mtn', phone: '+237677123456', ...more });

test.each([
  ['pay', '{', 'Payment request'],
  ['pay', request({ amount: 0 }), 'Payment request'],
  ['pay', '{"amount":1e999,"network":"mtn","phone":"1"}', 'Payment request'],
  ['pay', request({ network: 'toString' }), 'Payment request'],
  ['pay', request({ name: { a: 1 }, note: ['b'] }), /4,000 FCFA/],
  ['money', '[]', '💸'],
  ['money', '{"pid":"p","amount":"40"}', '💸'],
  ['money', '{"pid":"../x","amount":40,"what":{},"note":5}', /40 FCFA.*Payment not verified/],
])('A crafted message of kind %s with %s shows %s', async (kind, body, expected) => {
  const message = sent(kind, body);
  const text = await show(
    kind === 'pay' ? (
      <PayBubble message={message} mine={false} myId="awa" onLongPress={() => {}} />
    ) : (
      <MoneyBubble message={message} mine={false} myId="awa" />
    ),
  );
  expect(text).toEqual(typeof expected === 'string' ? expected : expect.stringMatching(expected));
});

const paidBy = (paid_by: string, reference = '', amount: number | null = null) => ({
  message_id: 'm',
  paid_by,
  paid_at: '2026-01-01T10:00:00Z',
  reference,
  amount,
});
const marks = [
  paidBy('awa', 'RUZU-1', 4000),
  paidBy('zoe'),
  paidBy('dan', 'RUZU-2', 50),
  paidBy('eve', '', 4000),
  paidBy('gone', 'RUZU-3', 4000),
];
const everybody = /2 paid: Awa.*50 FCFA.* · Paid · Dan.*In progress: Eve.*Marked as paid · Zoé/;
test.each([
  ['the requester', 'ben', everybody, 0],
  ['a member who has marked it as paid', 'zoe', /Marked as paid · \d/, 0],
  ['a member who has paid', 'awa', /Paid · \d.* · RUZU-1$/, 0],
  ['a member whose money is on its way', 'eve', /In progress$/, 0],
  ['any other member', 'rose', everybody, 3],
])(
  'In a group, %s sees who has paid a request, and can pay only if their share is open',
  async (_, myId, expected, buttons) => {
    const text = await show(
      <PayBubble
        // Whole amounts are paid.
        message={sent('pay', request({ amount: 4000.4 }))}
        mine={myId === 'ben'}
        myId={myId}
        payMarks={marks}
        payNames={['Awa', 'Zoé', 'Dan', 'Eve', '']}
        onLongPress={() => {}}
      />,
    );
    expect(text).toMatch(expected);
    expect(screen.queryAllByRole('button')).toHaveLength(buttons);
  },
);

test('Until it is known whether a request was paid, nobody is asked for the money', async () => {
  for (const mine of [true, false]) {
    const text = await show(<PayBubble message={sent('pay', request())} mine={mine} onLongPress={() => {}} />);
    expect(text).not.toMatch(/Waiting|Pay$/);
  }
  expect(screen.queryAllByRole('button')).toHaveLength(0);
});

test.each([
  ['whoever sent it', { forwarded: false }, true, ['Pay', 'Pay by USSD', 'Mark as paid']],
  ['its number, when it was forwarded', { forwarded: true }, true, ['Pay', 'Mark as paid']],
  [
    'its number, when the sender has deleted their account',
    { forwarded: false },
    false,
    ['Pay by USSD', 'Mark as paid'],
  ],
])('A request is paid to %s', async (_, more, hasAccount, buttons) => {
  const message = { ...sent('pay', request()), ...more };
  const open = { mine: false, myId: 'awa', payMarks: [], hasAccount };
  await show(<PayBubble message={message} {...open} onLongPress={() => {}} />);
  expect(screen.getAllByRole('button').map((button) => button.textContent)).toEqual(buttons);
});

test('Who pays a request reads who gets the money, whatever name the request gives', async () => {
  setOpenChat('c');
  const open = { payMarks: [], payNames: [], nameOf: (id: string) => (id === 'ben' ? 'Ben' : '') };
  const message = sent('pay', request({ name: 'Awa' }));
  await show(<PayBubble message={message} mine={false} myId="zoe" {...open} onLongPress={() => {}} />);
  act(() => screen.getByRole('button', { name: 'Pay' }).click());
  await waitFor(() => expect(openPayment.get()?.request).toMatchObject({ payee: 'ben', to: 'Ben' }));
  act(closePayment);
});

test('A request that one account paid in a group stays open for the next account on the same device', async () => {
  setActiveUid('awa');
  noteRequestPayment('m', 4000, { id: crypto.randomUUID(), status: 'completed' });
  const open = { payMarks: [], payNames: [] };
  await show(<PayBubble message={sent('pay', request())} mine={false} myId="awa" {...open} onLongPress={() => {}} />);
  expect(screen.queryAllByRole('button')).toHaveLength(0);
  act(() => setActiveUid('zoe'));
  expect(screen.queryAllByRole('button')).toHaveLength(3);
});

test.each([
  ['A customer', 'business', 'ben', ''],
  ['A shop', 'business', 'awa', 'Awa'],
  ['A friend', 'direct', null, 'Awa'],
])('%s who asks for money in a chat shows their name only if the other side may know it', (_, kind, shop, expected) => {
  const deliver = jest.fn();
  const chat = () => ({ t: en, myId: 'awa', isNotes: false, room: { details: { kind, shop } } });
  const entry = requestMoney({ chat, deliver } as unknown as Parameters<typeof requestMoney>[0]);
  entry!.onPress();
  openRequest.get()!.deliver({ amount: 4000, network: 'mtn', phone: '+237677123456', name: 'Awa' });
  openRequest.set(null);
  expect(deliver.mock.lastCall[0].pay.name ?? '').toBe(expected);
});
