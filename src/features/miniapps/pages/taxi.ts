import type { BuiltInPage } from './frame';

export const taxi: BuiltInPage = {
  title: '🚕 Ruzu Taxi',
  about: 'Share where you want to go, and pay the driver.',
  demo: 'Demo: no drivers are connected yet. Send your request to one that you know.',
  style: `
.vehicles { display: flex; flex-wrap: wrap; margin: -4px; }
.vehicles .pill { flex: 1 0 auto; margin: 4px; padding: 6px 4px; }
`,
  script: String.raw`
let vehicle = 'Taxi';
const from = textInput();
const to = textInput();
const price = numberInput();
const amount = numberInput();
const paidLine = el('p', { className: 'good', role: 'status' });

const choices = [['🚕', 'Taxi'], ['🏍️', 'Moto'], ['🚗', 'Clando']].map(([emoji, name]) => {
  const choice = button(emoji + ' ' + name, () => choose(name), 'pill');
  choice.setAttribute('role', 'radio');
  return { name, choice };
});
const choose = (chosen) => {
  vehicle = chosen;
  for (const { name, choice } of choices) {
    choice.classList.toggle('on', name === chosen);
    choice.setAttribute('aria-checked', String(name === chosen));
  }
};
choose(vehicle);

const share = () => {
  const trip = { from: from.value.trim(), to: to.value.trim() };
  if (!trip.from || !trip.to) return say('Where from and where to?');
  const offer = digitsOf(price.value);
  store('last', trip);
  const lines = ['🚕 ' + vehicle + ' wanted', 'From: ' + trip.from, 'To: ' + trip.to];
  if (offer) lines.push('I offer: ' + fcfa(offer));
  return ruzu('share', { text: lines.concat('(sent with Ruzu Taxi)').join('\n') });
};

const confirmRide = (sum, paid) => {
  paidLine.textContent = '✓ Paid ' + fcfa(sum) + testMark(paid);
};
const payDriver = async () => {
  const sum = Number(digitsOf(amount.value));
  if (sum < 50) return say('At least 50 FCFA');
  const paid = await pay(sum, vehicle + ' ride');
  if (!paid) return;
  confirmRide(sum, paid);
  amount.value = '';
};

show(
  card(
    el('div', { className: 'vehicles', role: 'radiogroup', 'aria-label': 'Vehicle' }, ...choices.map(({ choice }) => choice)),
    labelled('From', from),
    labelled('To', to),
    labelled('I offer (FCFA, optional)', price),
    button('Share my request', share),
  ),
  card(labelled('Amount (FCFA)', amount), button('Pay the driver', payDriver, 'plain'), paidLine),
);
restore('last').then((last) => {
  if (!last || from.value || to.value) return;
  from.value = last.from || '';
  to.value = last.to || '';
});
takeMissed((paid) => confirmRide(paid.amount, paid));
`,
};
