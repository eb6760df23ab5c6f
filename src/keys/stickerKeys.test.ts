import { newFileKey } from './lockedFile';
import { isShareKey, newShareKey, unwrapWithShareKey, wrapWithShareKey } from './stickerKeys';

test('Only the link of a sticker pack decrypts its stickers', async () => {
  const [share, file] = [newShareKey(), newFileKey()];
  const wrapped = await wrapWithShareKey(share, 'pack', 'sticker', file);
  expect(await unwrapWithShareKey(share, 'pack', 'sticker', wrapped)).toBe(file);
  const others: [string, string, string, string][] = [
    [newShareKey(), 'pack', 'sticker', wrapped],
    [share, 'another', 'sticker', wrapped],
    [share, 'pack', 'another', wrapped],
    [share, 'pack', 'sticker', wrapped.slice(0, 40)],
    ['no key', 'pack', 'sticker', wrapped],
  ];
  for (const other of others) expect(await unwrapWithShareKey(...other)).toBeNull();
});

test('Only a well-formed share key in a link is accepted', () => {
  const key = newShareKey();
  expect([key, key.slice(1), `${key}A`, `+${key.slice(1)}`].map(isShareKey)).toEqual([true, false, false, false]);
});
