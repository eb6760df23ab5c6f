import { secureItems } from './secureItems.ts';

const mockStored = new Map<string, string>();
jest.mock('expo-secure-store', () => ({
  getItem: (name: string) => mockStored.get(name) ?? null,
  setItem(name: string, value: string) {
    if (!/^[\w.-]+$/.test(name)) throw new Error('Invalid key');
    mockStored.set(name, value);
  },
}));

test("the phone's store accepts every name, and no two names collide", () => {
  const names = ['ruzuvavi.a', 'a_b', 'a__b', 'a b', 'a_0020b', 'a:b', 'a/b', '+237 6', 'é', '🔑', 'a_', 'a__'];
  for (const name of names) secureItems.set(name, `of ${name}`);
  expect(names.map(secureItems.get)).toEqual(names.map((name) => `of ${name}`));
});

test('a removed item is gone at once and can be set again', () => {
  secureItems.set('secret', 'shown');
  secureItems.remove('secret');
  secureItems.remove('never there');
  expect([secureItems.get('secret'), secureItems.get('never there')]).toEqual([null, null]);
  expect([...mockStored.values()]).not.toContain('shown');
  secureItems.set('secret', 'again');
  expect(secureItems.get('secret')).toBe('again');
});
