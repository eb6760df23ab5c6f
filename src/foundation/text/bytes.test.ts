import { fromBase64, fromHex, fromUtf8, toBase64, toHex, utf8 } from './bytes';

const all = Uint8Array.from({ length: 100_001 }, (_, i) => (i * 7) % 256);

test('bytes and texts survive a round trip', () => {
  expect(toBase64(all)).toBe(Buffer.from(all).toString('base64'));
  expect(toHex(all)).toBe(Buffer.from(all).toString('hex'));
  expect([fromBase64(toBase64(all)), fromHex(toHex(all).toUpperCase())]).toEqual([all, all]);
  for (const text of ['', '\uFEFFé 🔑\0']) expect(fromUtf8(utf8(text))).toBe(text);
});

test('both base64 alphabets are accepted, with or without padding, and anything else throws', () => {
  const bytes = new Uint8Array([251, 255, 191, 1]);
  for (const text of ['+/+/AQ==', '-_-_AQ==', '-_-_AQ']) expect(fromBase64(text)).toEqual(bytes);
  for (const text of ['é', 'a', 'ab*d']) expect(() => fromBase64(text)).toThrow();
  for (const text of ['a', 'zz']) expect(() => fromHex(text)).toThrow();
});
