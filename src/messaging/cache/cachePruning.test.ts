import { setActiveUid } from '@/foundation/stores/account';
import { keyValue } from '@/platform/keyValue';
import { MAX_CHAT_BYTES, pruneMsgCaches } from './cachePruning';
import { msgsKey, msgsKeyInfo } from './pageKeys';

const day = (count: number) => new Date(Date.UTC(2025, 0, count)).toISOString();
/** A cached page whose newest message is from this day. */
const page = (newest: number, messages = 1, length = 10) =>
  JSON.stringify(
    Array.from({ length: messages }, (_, i) => ({ id: `${i}`, created_at: day(newest - i), body: 'x'.repeat(length) })),
  );
const chats = async (uid: string) =>
  (await keyValue.getAllKeys()).filter((key) => key.startsWith(msgsKey(uid, ''))).length;

test('Pruning keeps the pages of recent chats and limits their size', async () => {
  setActiveUid('me');
  for (let i = 0; i < 35; i++) await keyValue.setItem(msgsKey('me', `chat${i}`), page(i + 1));
  for (let i = 0; i < 12; i++) await keyValue.setItem(msgsKey('other', `chat${i}`), page(i + 1));
  await keyValue.setItem('ruzuvavi.msgs.old', page(100));
  await keyValue.setItem(msgsKey('me', 'broken'), 'nonsense');
  await keyValue.setItem(msgsKey('me', 'long'), page(200, 50, 5000));
  await keyValue.setItem('ruzuvavi.other', 'stays');

  await pruneMsgCaches('other', false);
  expect([await chats('me'), await chats('other')]).toEqual([37, 12]);
  await pruneMsgCaches('me', false);
  expect([await chats('me'), await chats('other')]).toEqual([29, 10]);
  const keys = await keyValue.getAllKeys();
  expect(keys).toEqual(expect.arrayContaining(['ruzuvavi.msgs.old', 'ruzuvavi.other', msgsKey('me', 'chat34')]));
  for (const gone of [msgsKey('me', 'broken'), msgsKey('me', 'chat6')]) expect(keys).not.toContain(gone);
  const long = (await keyValue.getItem(msgsKey('me', 'long')))!;
  expect(long.length).toBeLessThanOrEqual(MAX_CHAT_BYTES);
  expect(JSON.parse(long)).toEqual(JSON.parse(page(200, 24, 5000)));
});

test('Only the keys of cached pages are recognised as such', () => {
  expect(msgsKeyInfo(msgsKey('u', 'c'))).toEqual({ uid: 'u', conv: 'c' });
  expect(msgsKeyInfo('ruzuvavi.msgs.c')).toEqual({ uid: null, conv: 'c' });
  for (const key of ['ruzuvavi.msgs.', 'ruzuvavi.msgs..c', 'ruzuvavi.msgs.u.', 'ruzuvavi.lang']) {
    expect(msgsKeyInfo(key)).toBeNull();
  }
});
