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
