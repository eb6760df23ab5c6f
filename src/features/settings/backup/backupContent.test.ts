import { utf8 } from '@/foundation/text/bytes';
import { fitting, toBytes } from './backupContent';

test('A backup that is too large drops its largest chats first, and no more than necessary', () => {
  const chat = (id: string, length: number) => utf8(`"${id}":["${'é'.repeat(length)}"]`);
  const content = { userId: 'u', rest: '"ring":{}', chats: [chat('a', 5), chat('b', 90), chat('c', 90), chat('d', 7)] };
  const size = toBytes(content, 1).length;
  const left = (room: number) =>
    Object.keys(JSON.parse(new TextDecoder().decode(toBytes(fitting(content, 1, room), 1))).chats).join('');
  expect([left(size), left(size - 1), left(size - 300), left(60)]).toEqual(['abcd', 'acd', 'ad', '']);
  expect(() => fitting(content, 1, 20)).toThrow('backup too big');
});
