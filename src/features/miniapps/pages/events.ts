import type { BuiltInPage } from './frame';

export const events: BuiltInPage = {
  title: '🎟️ Events',
  about: 'Tickets for concerts and matches.',
  demo: 'Demo: these events are samples. Their tickets open no door.',
  script: `
const samples = [
  ['Live concert (demo)', 'Saturday 20:00 · Douala', 5000],
  ['Football on the big screen (demo)', 'Sunday 17:00 · Yaoundé', 2000],
  ['Makossa night (demo)', 'Friday 22:00 · Douala', 3000],
];
/** This many tickets fit the app's storage limit. */
const KEPT = 200;
let tickets = [];

const newCode = () => 'RUZU-' + Math.random().toString(36).slice(2, 8).padEnd(6, '0').toUpperCase();

const TICKET = 'Ticket: ';
const giveTicket = async (name, paid) => {
  tickets = [{ n: name, code: newCode(), test: paid.test }].concat(tickets).slice(0, KEPT);
  await store('tickets', tickets);
  draw();
};
const buy = async (name, price) => {
  const paid = await pay(price, TICKET + name);
  if (paid) await giveTicket(name, paid);
};

const eventCard = ([name, when, price], at) => {
  const buys = button('Buy a ticket', () => buy(name, price));
  buys.id = 'buy' + at;
  return card(
    el('div', {}, heading(name), el('p', { className: 'soft' }, when)),
    el('p', { className: 'price' }, fcfa(price)),
    buys,
  );
};
const ticketCard = ({ n, code, test }) => card(
  el('div', {}, heading(n), el('p', { className: 'soft' }, 'Ticket ', el('b', {}, code), test && ' · TEST')),
);

const draw = () => {
  const title = heading('My tickets');
  title.className = 'heading';
  show(...samples.map(eventCard), title, ...(tickets.length ? tickets.map(ticketCard) : [el('p', { className: 'soft heading' }, 'No tickets yet.')]));
};
restore('tickets').then((stored) => {
  if (Array.isArray(stored)) tickets = stored;
  draw();
  takeMissed((paid) => giveTicket(paid.description.slice(TICKET.length), paid));
});
`,
};
