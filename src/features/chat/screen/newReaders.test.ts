import type { Message } from '@/messaging/types';
import { judgeNewReaders } from './newReaders';

const SINCE = Date.parse('2026-05-01T10:00:00Z');
const line = (body: string, minutes: number) =>
  ({ kind: 'system', body, created_at: new Date(SINCE + minutes * 60_000).toISOString() }) as Message;
const readers = (...names: string[]) => names.map((name) => ({ id: name, name, since: SINCE }));

test.each([
  ['nobody has let in', ['Eve'], [line('renamed|Awa|Eve', 1)], false, [], ['Eve']],
  ['a member has added', ['Eve'], [line('added|Awa|Eve', 1)], false, ['Eve'], []],
  ['joined with the link', ['Eve'], [line('joined|Eve', 1)], false, ['Eve'], []],
  ['joined long ago', ['Eve'], [line('joined|Eve', -1)], false, [], ['Eve']],
  ['came with many', ['Ben', 'Cam', 'Eve'], [line('added|Awa|Ben, Cam|1', 1)], false, ['Ben', 'Cam', 'Eve'], []],
  ['hides among others', ['Ben', 'Cam', 'Eve'], [line('added|Awa|Ben', 1)], false, ['Ben'], ['Cam', 'Eve']],
  ['older messages may mention', ['Eve'], [line('renamed|Awa|Us', 1)], true, [], []],
  ['no older message can mention', ['Eve'], [line('renamed|Awa|Us', 1), line('', -1)], true, [], ['Eve']],
])('The chat tells of a reader whom %s', (_, names, messages, hasMore, told, untold) => {
  const judged = judgeNewReaders(readers(...names), messages, hasMore);
  expect([judged.told, judged.untold].map((people) => people.map(({ name }) => name))).toEqual([told, untold]);
});
