import { colors, fs } from '@/foundation/ui/theme';
import type { BuiltInPage } from './frame';

export const food: BuiltInPage = {
  title: '🍲 Ruzu Food',
  about: 'Order a meal and pay for it.',
  demo: 'Demo: the dishes are samples, and no kitchen cooks them yet.',
  style: `
.dish { padding: 12px 14px; }
.dish .row > * + * { margin-left: 8px; }
.emoji { font-size: 26px; line-height: 1; }
.dish h2 { font-size: ${fs(16)}px; }
.count { min-width: 20px; text-align: center; font-weight: 700; }
.dish .row > .count, .dish .row > .count + .step { margin-left: 4px; }
.step {
  width: 42px; height: 42px; padding: 0; border: 0; border-radius: 21px; background: ${colors.tint}; color: ${colors.primary};
  font-weight: 700; font-size: 22px; line-height: 1; cursor: pointer;
}
.cart { position: relative; border: 1px solid ${colors.line}; box-shadow: 0 -6px 24px rgba(0, 0, 0, 0.12); }
/* A sticky cart would cover the menu while the keyboard is open. */
@media (min-height: 520px) { .cart { position: sticky; bottom: 0; } }
@media (max-width: 600px) { .cart { margin: 0 -16px -28px; border-width: 1px 0 0; border-radius: 24px 24px 0 0; } }
.cart .row { justify-content: space-between; }
`,
  script: `
const dishes = [
  ['🥬', 'Ndolé + plantains', 2500],
  ['🍗', 'Poulet DG', 4000],
  ['🍃', 'Eru + water fufu', 2000],
  ['🐟', 'Poisson braisé + bobolo', 3500],
  ['🫘', 'Koki + plantain', 1500],
  ['🍩', 'Beignets haricots bouillie', 500],
  ['🧃', 'Jus de foléré', 500],
].map(([emoji, name, price]) => ({ emoji, name, price, count: 0 }));
const address = textInput();
let paidText = '';

const add = (dish, more) => {
  dish.count = Math.max(0, dish.count + more);
  draw();
};

const confirmOrder = (paid) => {
  paidText = '✓ Order paid' + testMark(paid) + '. The kitchen will call you.';
  draw();
  window.scrollTo(0, 0);
};
const order = async (total) => {
  if (!address.value.trim()) return say('Where should we deliver?');
  const ordered = dishes.map(({ count }) => count);
  const paid = await pay(total, 'Ruzu Food order');
  if (!paid) return;
  // Keep items that were added during the payment: they are not paid yet.
  dishes.forEach((dish, at) => { dish.count = Math.max(0, dish.count - ordered[at]); });
  confirmOrder(paid);
};

const dishCard = (dish, at) => {
  const step = (sign, more, label) =>
    el('button', { type: 'button', id: label + at, className: 'step', 'aria-label': label + ' ' + dish.name, onclick: () => add(dish, more) }, sign);
  return el('section', { className: 'card dish' }, el('div', { className: 'row' },
    el('span', { className: 'emoji', 'aria-hidden': 'true' }, dish.emoji),
    el('div', { className: 'grows' }, heading(dish.name), el('p', { className: 'price' }, fcfa(dish.price))),
    step('−', -1, 'Less'),
    el('span', { className: 'count', role: 'status' }, String(dish.count)),
    step('+', 1, 'More'),
  ));
};

const cart = () => {
  const items = dishes.reduce((sum, { count }) => sum + count, 0);
  const total = dishes.reduce((sum, { count, price }) => sum + count * price, 0);
  if (!items) return null;
  const made = card(
    el('div', { className: 'row' }, heading(items + ' item(s)'), el('span', { className: 'price' }, fcfa(total))),
    labelled('Deliver to', address),
    button('Order and pay ' + fcfa(total), () => order(total)),
  );
  made.classList.add('cart');
  return made;
};

const draw = () => show(paidText && card(el('p', { className: 'good', role: 'status' }, paidText)), ...dishes.map(dishCard), cart());
draw();
takeMissed(confirmOrder);
`,
};
