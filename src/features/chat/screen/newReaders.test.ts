import type { Message } from '@/messaging/types';
import { judgeNewReaders } from './newReaders';

const SINCE = Date.parse('2026-05-01T10:00:00Z');
const line = (body: string, minutes: number) =>
  ({ kind: 'system', body, created_at: new Date(SINCE + minutes * 60_000).toISOString() }) as Message;
const readers = (...names: string[]) => names.map((name) => ({ id: name, name, since: SINCE }));

test.each([
  ['without a word', ['Eve'], [line('renamed|Awa|Eve', 1)], [], ['Eve']],
  ['added by a member', ['Eve'], [line('added|Awa|Eve', 1)], ['Eve'], []],
  ['without a name', [''], [line('renamed|Awa|Us', 1), line('joined|', 1)], [], ['']],
  ['with the link', ['Eve'], [line('joined|Eve', 1)], ['Eve'], []],
  ['after a line from long ago', ['Eve'], [line('joined|Eve', -1)], [], ['Eve']],
  ['with many', ['Ben', 'Cam', 'Eve'], [line('added|Awa|Ben, Cam|1', 1)], ['Ben', 'Cam', 'Eve'], []],
  ['hidden among others', ['Ben', 'Cam', 'Eve'], [line('added|Awa|Ben', 1)], ['Ben'], ['Cam', 'Eve']],
  ['under the name of somebody who joined', ['Ben', 'Ben'], [line('joined|Ben', 1)], [], ['Ben', 'Ben']],
  ['as the second of this name', ['Ben', 'Ben'], [line('joined|Ben', 1), line('added|Awa|Ben', 2)], ['Ben', 'Ben'], []],
  ['who has changed the name since', ['Evelyn'], [line('joined|Eve', 1)], ['Evelyn'], []],
  ['after others came and went', ['Eve'], [line('joined|Dan', 1), line('left|Dan', 2)], [], ['Eve']],
  ['with a comma in the name', ['Eve, Dr|'], [line('added|Awa|Ben, Eve, Dr¦', 1)], ['Eve, Dr|'], []],
])('Only a reader who came as the chat says goes unmentioned: %s', (_, names, messages, told, untold) => {
  const judged = judgeNewReaders(readers(...names), messages, ['Awa', 'Ben', 'Cam']);
  expect([judged.told, judged.untold].map((people) => people.map(({ name }) => name))).toEqual([told, untold]);
});
