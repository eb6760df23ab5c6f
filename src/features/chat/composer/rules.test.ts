import { getDraft } from '@/messaging/drafts';
import type { ChatMember } from '@/messaging/types';
import { FORMAT_BUTTONS } from './formatting';
import { startOfLastCharacter } from './lastCharacter';
import { EVERYONE, mentionQuery, offerFor } from './mentions';
import { sendTimes } from './sendTimes';
import { createWriter } from './writer';

const member = (name: string, role: ChatMember['role'] = 'member') =>
  ({ id: name.toLowerCase(), name, nickname: '', role }) as ChatMember;
const ME = 'me';
const group = [member('Me'), member('Anna'), member('Ann'), member('Bob')];

const writeIn = (conv: string, text: string) => {
  const writer = createWriter(conv);
  writer.type(text);
  return writer;
};

test.each<[what: string, write: (writer: ReturnType<typeof createWriter>) => void, mentions: string[]]>([
  ['picked', (writer) => writer.pick('Bob', 'bob'), ['bob']],
  ['typed by hand', (writer) => writer.type('Hi @Bob'), []],
  [
    'picked and deleted',
    (writer) => {
      writer.pick('Ann', 'ann');
      writer.type('Hi @Anna');
    },
    [],
  ],
  [
    'one member and then everyone, without duplicates',
    (writer) => {
      writer.pick('Bob', 'bob');
      writer.type(`${writer.writing.get().text}@`);
      writer.pick('everyone', EVERYONE);
    },
    ['bob', 'anna', 'ann'],
  ],
])('a mention: %s', (_, write, mentions) => {
  const writer = writeIn('mentions', 'Hi @');
  write(writer);
  expect(writer.read(group, ME).mentions).toEqual(mentions);
});

test.each([
  ['@', ''],
  ['Hi @an', 'an'],
  ['Hi\n@', ''],
  ['mail@an', null],
  ['@ann hello', null],
  ['@@', null],
])('"%s" suggests members whose name begins with %p', (text, query) => {
  expect(mentionQuery(text)).toBe(query);
});

test('any member can mention everyone in a small group, but only admins can in a large one', () => {
  const others = (count: number) => Array.from({ length: count }, (_, i) => member(`Other ${i}`));
  const offered = (role: ChatMember['role'], count: number) =>
    offerFor('EV', [member('Me', role), ...others(count)], ME, 'everyone').everyone;
  expect([offered('member', 1), offered('member', 2), offered('member', 30), offered('admin', 30)]).toEqual([
    false,
    true,
    false,
    true,
  ]);
  expect(offerFor('AN', group, ME, 'everyone').members.map(({ name }) => name)).toEqual(['Anna', 'Ann']);
});

test.each<[spoken: string, text: string, selected: string, made: string]>([
  ['fmtBold', 'one two three', 'two ', 'one *two*| three'],
  ['fmtUnderline', 'one', 'one', '__one__|'],
  ['fmtNumbered', 'a\nb\n- c\n> d\ne', 'b\n- c\n> d', 'a\n1. b\n2. c\n3. d|\ne'],
  ['fmtQuote', '\n12. a\nb', '\n', '> |\n12. a\nb'],
])('%s on a selection', (spoken, text, selected, made) => {
  const start = text.indexOf(selected);
  const button = FORMAT_BUTTONS.find((one) => one.spoken === spoken)!;
  const { text: next, caret } = button.format(text, { start, end: start + selected.length });
  expect(`${next.slice(0, caret)}|${next.slice(caret)}`).toBe(made);
});

test('a draft survives an edit, and is cleared once it is sent', () => {
  const writer = writeIn('draft', 'half a thought');
  writer.edit('an old message');
  writer.type('an old message, mended');
  expect(getDraft('draft')).toBe('half a thought');
  writer.edit(null);
  expect([writer.writing.get().text, createWriter('draft').writing.get().text]).toEqual(
    Array(2).fill('half a thought'),
  );
  writer.clear(0);
  expect([writer.writing.get().text, getDraft('draft')]).toEqual(['', '']);
});

test('the same text can be sent again only after a second', () => {
  const writer = writeIn('again', 'ok');
  writer.clear(5000);
  writer.type('ok');
  expect([writer.isRepeated(5999), writer.isRepeated(6000)]).toEqual([true, false]);
  writer.type('ok!');
  expect(writer.isRepeated(5001)).toBe(false);
});

test.each([
  // "Tonight at 8" is offered only if it is more than an hour away.
  ['2026-01-02T18:59', ['inOneHour', 'inThreeHours', 'tonightAt8', 'tomorrowAt8', 'tomorrowAt12', 'mondayAt8'], 5],
  ['2026-01-04T19:00', ['inOneHour', 'inThreeHours', 'tomorrowAt8', 'tomorrowAt12', 'mondayAt8'], 5],
  ['2026-01-05T20:30', ['inOneHour', 'inThreeHours', 'tomorrowAt8', 'tomorrowAt12', 'mondayAt8'], 12],
])('at %s a message can be scheduled for %p', (now, keys, monday) => {
  const times = sendTimes(new Date(now));
  expect(times.map(({ key }) => key)).toEqual(keys);
  const last = times.at(-1)!.at;
  expect([last.getDate(), last.getHours(), last.getMinutes()]).toEqual([monday, 8, 0]);
});

test.each([
  ['Hi é', 'Hi '],
  ['Hi e\u0301', 'Hi '],
  ['🇨🇲🇫🇷', '🇨🇲'],
  ['a👩🏽‍🚀', 'a'],
  ['👨‍👩‍👧‍👦', ''],
  ['1️⃣2️⃣', '1️⃣'],
  ['', ''],
])('Delete removes the whole last visible character of "%s"', (text, left) => {
  expect(text.slice(0, startOfLastCharacter(text, text.length))).toBe(left);
});
