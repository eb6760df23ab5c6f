import type { BuiltInPage } from './frame';

export const tontine: BuiltInPage = {
  title: '🤝 Tontine',
  about: 'Keep track of a savings circle.',
  demo: 'Demo: this tontine is kept only on this phone. The other members do not see it.',
  script: String.raw`
const NONE = { name: '', amount: 0, members: [], round: 0, paid: {} };
let circle = NONE;

const change = (news) => {
  circle = Object.assign({}, circle, news);
  store('tontine', circle);
  draw();
};
/** Has no prototype, because a member's name may equal an inherited property such as "constructor". */
const marks = () => Object.assign(Object.create(null), circle.paid);
const receiver = () => circle.members[circle.round % circle.members.length];

const form = () => {
  const name = textInput();
  const amount = numberInput();
  const members = el('textarea', { rows: 4 });
  const create = () => {
    const made = {
      name: name.value.trim(),
      amount: Number(digitsOf(amount.value)),
      members: members.value.split('\n').map((line) => line.trim()).filter(Boolean),
    };
    if (!made.name || made.amount < 50 || made.members.length < 2) return say('Name, amount and at least 2 members');
    return change(Object.assign({}, NONE, made));
  };
  return [card(
    labelled('Name of the tontine', name),
    labelled('Contribution per member (FCFA)', amount),
    labelled('Members, one per line, in the order in which they receive', members),
    button('Create', create),
  )];
};

const memberRow = (member, at) => {
  const isPaid = !!marks()[member];
  const flip = () => {
    const paid = marks();
    paid[member] = !isPaid;
    change({ paid });
  };
  const pill = button(isPaid ? '✓ Paid' : 'Not yet', flip, isPaid ? 'pill on' : 'pill');
  pill.id = 'member' + at;
  pill.setAttribute('aria-label', member + ': ' + pill.textContent);
  return el('div', { className: 'row' }, el('span', { className: 'grows' }, member + (member === receiver() ? ' 🎁' : '')), pill);
};

const payMine = async () => {
  const paid = await pay(circle.amount, circle.name + ' contribution');
  if (paid) say('Paid' + testMark(paid));
};
const share = () => {
  const paid = marks();
  const lines = circle.members.map((member) => (paid[member] ? '✅ ' : '⏳ ') + member + '\n');
  ruzu('share', { text: '🤝 ' + circle.name + ' — round ' + (circle.round + 1) + '\nReceives: ' + receiver() + '\n' + lines.join('') });
};
const next = async () => {
  if (await ask('Start the next round?')) change({ round: circle.round + 1, paid: {} });
};
const remove = async () => {
  if (await ask('Delete this tontine from this phone?')) change(NONE);
};

const overview = () => {
  const { name, amount, members, round } = circle;
  const paid = marks();
  const count = members.filter((member) => paid[member]).length;
  return [
    card(
      heading(name),
      el('p', {}, 'Round ' + (round + 1) + ' · ' + fcfa(amount) + ' each'),
      el('p', {}, 'Receives this round: ', el('b', {}, receiver())),
      el('p', {}, 'Pot: ', el('b', {}, fcfa(amount * count) + ' / ' + fcfa(amount * members.length))),
    ),
    card(...members.map(memberRow)),
    button('Pay my contribution (' + fcfa(amount) + ')', payMine),
    button('Share the round in a chat', share, 'plain'),
    button('Next round', next, 'plain'),
    button('Delete this tontine', remove, 'plain danger'),
  ];
};

const draw = () => show(...(circle.name ? overview() : form()));
restore('tontine').then((stored) => {
  if (stored && stored.name) circle = stored;
  draw();
});
`,
};
