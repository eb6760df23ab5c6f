import { act, renderHook } from '@testing-library/react';
import { useLiveRow } from './useLiveRow';

let tell: (row: object | null) => void;
jest.mock('./liveRows', () => ({
  watchRow(_table: string, _key: string, onRow: typeof tell) {
    tell = onRow;
    return () => {};
  },
}));

test('An update of an order changes only the fields that it contains', async () => {
  const items = ['rice'];
  const read = jest.fn<Promise<object | null>, []>(async () => ({ id: 'o', status: 'placed', items }));
  const { result } = await act(async () => renderHook(() => useLiveRow('orders', 'o', read)));
  await act(async () => tell({ id: 'o', status: 'accepted' }));
  expect(result.current[0]).toEqual({ id: 'o', status: 'accepted', items });

  // Reads find no rows once the session has ended.
  read.mockResolvedValue(null);
  await act(async () => tell(null));
  expect(read).toHaveBeenCalledTimes(2);
  expect(result.current[0]).toMatchObject({ items });
});

test('An update that arrives before the order itself is not shown as the whole order', async () => {
  let answer = (_: object) => {};
  const read = () => new Promise<object>((resolve) => (answer = resolve));
  const { result } = renderHook(() => useLiveRow('orders', 'new', read));
  await act(async () => tell({ id: 'new', status: 'accepted' }));
  expect(result.current[0]).toBeUndefined();
  await act(async () => answer({ id: 'new', status: 'accepted', items: [] }));
  expect(result.current[0]).toMatchObject({ items: [] });
});

test.each([
  ['the live feed connects', null],
  ['an older update arrives', { state: 'held' }],
])('After an action the row is up to date, even if %s while it loads', async (event, update) => {
  const answers: ((row: object) => void)[] = [];
  const read = () => new Promise<object>((resolve) => answers.push(resolve));
  const { result } = renderHook(() => useLiveRow('escrows', event, read));
  await act(async () => answers[0]!({ state: 'held' }));
  await act(async () => {
    const loaded = result.current[1]();
    tell(update);
    answers[1]!({ state: 'refunding' });
    await loaded;
  });
  expect(result.current[0]).toEqual({ state: 'refunding' });

  // Responses can arrive in another order than they were requested.
  await act(async () => {
    result.current[1]();
    answers[3]!({ state: 'refunded' });
  });
  await act(async () => answers[2]!({ state: 'refunding' }));
  expect(result.current[0]).toEqual({ state: 'refunded' });
});
