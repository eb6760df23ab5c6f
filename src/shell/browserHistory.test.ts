/*
 * Drives the router's history against a faked browser index and a mocked `history.go`, so that
 * only the requested steps are checked.
 */
import { createMemoryHistory } from './browserHistory';

// Five pushes give place 4, so index 2 limits -4 to -2. The mock never moves, so place stays 4 and
// index 0 leaves no room.
test('Going back stops at the first entry that the browser still keeps, and waits for nothing if there is none', async () => {
  const currentEntry = { index: 2 };
  Object.assign(window, { navigation: { currentEntry } });
  const go = jest.spyOn(window.history, 'go').mockImplementation(() => {});
  const pages = createMemoryHistory();
  for (const path of ['/chats', '/a', '/b', '/c', '/d']) pages.push({ path, state: {} });
  const moved = pages.go(-4);
  expect(go.mock.calls).toEqual([[-2]]);
  window.dispatchEvent(new PopStateEvent('popstate'));
  await moved;
  currentEntry.index = 0;
  expect(pages.go(-4)).toBeUndefined();
});
