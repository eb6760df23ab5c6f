/*
 * Checks the version comparison by itself, then the hooks together with the backend's answers. The
 * last test replaces the network and walks through one session: an update is forced, the network
 * fails, the offer is postponed, and a new answer lifts the block. Each step builds on the state
 * that the one before it left in the store.
 */
import { act, renderHook, waitFor } from '@testing-library/react';
import { device } from '@/platform/device';
import { network } from '../../tests/support/testPhone';
import {
  canUpdate,
  mustUpdate,
  olderThan,
  putOffUpdate,
  useForcedUpdate,
  useUpdateOffer,
  watchVersions,
} from './updates';

// Parts compare as numbers, so 2 is below 10 in the first row. A missing part counts as 0, and a
// fourth is ignored.
test.each([
  ['1.2.9', '1.10.0', true],
  ['1.2', '1.2.0', false],
  ['2.0.0-beta', '2.0.0', false],
  ['1.2.3.4', '1.2.3.9', false],
  ['x1.4', '1.4.1', true],
  ['2.0', '1.9.9', false],
])('%s is older than %s: %s', (version, other, older) => {
  expect(olderThan(version, other)).toBe(older);
});

test('An unknown version or build never counts as old', () => {
  expect([mustUpdate({ min: '9' }, ''), mustUpdate({ min: null }, '1.0'), canUpdate({ latest: 9 }, '')]).toEqual([
    false,
    false,
    false,
  ]);
  expect([canUpdate({ latest: '42' }, '41'), canUpdate({ latest: 41 }, '41')]).toEqual([true, false]);
});

test('Only a response of the backend blocks or unblocks an old version, not a lost network', async () => {
  jest.replaceProperty(device, 'appVersion', '1.3.0');
  jest.replaceProperty(device, 'buildNumber', '41');
  let answer: Response | 'unsent' = Response.json({ min: '1.3.1', latest: '42', url: 'https://get.example/' });
  let asked = 0;
  network.disturb((address) => {
    if (!address.includes('app_min_version')) return undefined;
    asked += 1;
    return answer;
  });
  // `dispatchEvent` returns true for these events, so the second one follows.
  const comeBack = () => window.dispatchEvent(new Event('pagehide')) && window.dispatchEvent(new Event('pageshow'));
  const forced = renderHook(useForcedUpdate).result;
  const offer = renderHook(useUpdateOffer).result;
  const stop = watchVersions();
  await waitFor(() =>
    expect([forced.current, offer.current]).toEqual(['https://get.example/', 'https://get.example/']),
  );

  answer = 'unsent';
  act(() => void comeBack());
  await waitFor(() => expect(asked).toBe(2));
  // The request is counted before its failure is handled. Without this pause, the next check could
  // pass too early.
  await act(() => new Promise((resolve) => setTimeout(resolve, 50)));
  expect(forced.current).toBe('https://get.example/');

  act(putOffUpdate);
  expect(offer.current).toBeNull();
  answer = Response.json({ min: '1.3.0', latest: '42', url: '' });
  act(() => void comeBack());
  await waitFor(() => expect(forced.current).toBeNull());
  // Build 42 is still newer than 41, so only the postponement keeps the offer away.
  expect(offer.current).toBeNull();
  stop();
});
