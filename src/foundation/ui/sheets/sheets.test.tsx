/*
 * Opens the menus in a simulated page and checks in which order they close and run actions, what
 * going back does, which window shows during a call, and how rows and colours come out. Callbacks
 * push words into the shared `log`, so one array proves both which of them ran and in what order.
 * Time is faked before each test and moved on with `pass`, which makes the wait between closing
 * and acting exact. The slow-device test goes back to real time, because there the delay itself is
 * what matters.
 */
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { type ReactNode, useState } from 'react';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { LanguageProvider } from '@/i18n/engine';
import { FrontScreen } from '../AppWindow';
import { brightenOnDark, GridSheet } from './GridSheet';
import { Sheet } from './Sheet';

/**
 * Shared by all tests and by the callbacks inside the menus, so it is emptied in place and never
 * replaced.
 */
const log: string[] = [];
const does = (word: string) => () => void log.push(word);
/**
 * Timers that run out here can set state. `act` lets React finish rendering before the next
 * `expect` looks at the page.
 */
const pass = (ms: number) => act(() => void jest.advanceTimersByTime(ms));
/** Acts as the phone's back button. */
const back = () => act(() => void fireEvent.keyUp(document, { key: 'Escape' }));

/**
 * With sizes given at the start, the provider need not wait for a measurement before it shows its
 * children.
 */
const metrics = { frame: { x: 0, y: 0, width: 360, height: 640 }, insets: { top: 0, left: 0, right: 0, bottom: 0 } };
const App = ({ children }: { children: ReactNode }) => (
  <SafeAreaProvider initialMetrics={metrics}>
    <LanguageProvider>{children}</LanguageProvider>
  </SafeAreaProvider>
);

/** Like the usual caller, hides its menu as soon as `onClose` is called. */
function Menu({ kind }: { kind: 'list' | 'grid' | 'inline' }) {
  const [visible, setVisible] = useState(true);
  const onClose = () => {
    log.push('close');
    setVisible(false);
  };
  const rows = [
    { label: 'Copy', icon: 'copy' as const, color: '#1F4A3C', onPress: does('copy') },
    { label: 'Share', icon: 'share' as const, color: '#1F4A3C', onPress: does('share') },
  ];
  return (
    <App>
      {kind === 'list' ? (
        <Sheet visible={visible} onClose={onClose} options={rows} />
      ) : (
        <GridSheet
          visible={visible}
          onClose={onClose}
          groups={[{ items: [] }, { items: rows }]}
          inline={kind === 'inline'}
        />
      )}
    </App>
  );
}

/** Takes long to render without its menu. */
function SlowMenu() {
  const [visible, setVisible] = useState(true);
  // Only renders with the menu hidden are slow. The loop blocks the thread for 100 ms, so timers
  // that fall due meanwhile run late and close together.
  const end = performance.now() + (visible ? 0 : 100);
  while (performance.now() < end);
  // Counts the buttons at the moment the action runs: 0 means that the menu had already gone.
  const onPress = () => void log.push(`${screen.queryAllByRole('button').length} buttons`);
  return <Sheet visible={visible} onClose={() => setVisible(false)} options={[{ label: 'Search', onPress }]} />;
}

beforeEach(() => {
  jest.useFakeTimers();
  log.length = 0;
});
afterEach(cleanup);

test.each(['list', 'grid', 'inline'] as const)(
  'a %s menu closes first and then runs the chosen action once',
  (kind) => {
    const { unmount } = render(<Menu kind={kind} />);
    const copy = screen.getByRole('button', { name: 'Copy' });
    const share = screen.getByRole('button', { name: 'Share' });
    fireEvent.click(copy);
    // From the second tap on, `useChoice` ignores everything, because the first has set `leaving`.
    // Going back during the closing must not add a second "close" either.
    fireEvent.click(copy);
    fireEvent.click(share);
    back();
    expect(log).toEqual(['close']);
    // The action waits for three timers in a row: 0 ms, `CLOSING_MS` and 20 ms. After 175 ms the
    // menu has gone but the action is still due, and 5 ms more let it run.
    pass(175);
    expect([log, screen.queryByRole('button')]).toEqual([['close'], null]);
    // The screen with the menu may be unmounted by then.
    unmount();
    pass(5);
    expect(log).toEqual(['close', 'copy']);
  },
);

test('on a slow device, too, a menu closes before the chosen action runs, so that a new field keeps the focus', async () => {
  // Fake timers would run out on schedule however long a render takes, so they could not show the
  // lateness tested here.
  jest.useRealTimers();
  render(<SlowMenu />, { wrapper: App });
  fireEvent.click(screen.getByRole('button', { name: 'Search' }));
  await waitFor(() => expect(log).toEqual(['0 buttons']));
});

test.each(['list', 'grid', 'inline'] as const)('going back closes a %s menu and does nothing else', (kind) => {
  render(<Menu kind={kind} />);
  back();
  // Longer than the closing takes, so the second press finds no open menu and must not call
  // `onClose` again.
  pass(200);
  back();
  expect(log).toEqual(['close']);
});

test("the browser's back button closes a menu instead of leaving the screen, but the app itself can still go back", () => {
  // A plain event target plays the browser's `navigation` object. It is in place before
  // `browserHelp` is loaded.
  const navigation = new EventTarget();
  Object.assign(globalThis, { navigation });
  jest.isolateModules(() => require('./browserHelp'));
  // Plays one step through the history. A listener that cancels the event keeps the user on the
  // screen, so the result is true only if nobody did.
  const leaves = () => {
    const going = Object.assign(new Event('navigate', { cancelable: true }), { navigationType: 'traverse' });
    act(() => void navigation.dispatchEvent(going));
    return !going.defaultPrevented;
  };
  render(<Menu kind="list" />);
  // A step that the app itself asked for passes and leaves the menu open. After `popstate` that
  // step is over, so the next one counts as the user's: it is cancelled and closes the menu.
  history.go(-1);
  expect([leaves(), log]).toEqual([true, []]);
  window.dispatchEvent(new Event('popstate'));
  expect([leaves(), log]).toEqual([false, ['close']]);
  pass(200);
  expect(leaves()).toBe(true);
});

test('a screen such as an incoming call hides the windows of other screens while it is in front', () => {
  const sheet = (label: string) => <Sheet visible onClose={does('close')} options={[{ label, onPress: does('') }]} />;
  const shown = () => screen.queryAllByText(/^(Photo|Invite)$/).map(({ textContent }) => textContent);
  const app = (isCalled: boolean) => (
    <App>
      {sheet('Photo')}
      {isCalled && <FrontScreen isShown>{sheet('Invite')}</FrontScreen>}
    </App>
  );
  const { rerender } = render(app(false));
  // The third round shows that the hidden window comes back once the front screen has gone.
  for (const isCalled of [false, true, false]) {
    rerender(app(isCalled));
    expect(shown()).toEqual([isCalled ? 'Invite' : 'Photo']);
  }
});

test.each([
  ['a choice list are radio buttons', [true, false], ['radio true', 'radio false']],
  ['a menu are buttons and switches', [true, false, undefined], ['checkbox true', 'checkbox false', 'button null']],
])('the rows of %s, which tell whether they are on', (_, states, expected) => {
  // One row without `checked` changes the roles of the others: true and false alone give radio
  // buttons, but next to an undefined one they become checkboxes.
  const options = states.map((checked, row) => ({ label: `Row ${row}`, checked, onPress: does('') }));
  render(
    <App>
      <Sheet visible onClose={does('close')} options={options} />
    </App>,
  );
  const rows = screen.getAllByText(/^Row/).map((text) => text.closest('[role]')!);
  expect(rows.map((row) => `${row.getAttribute('role')} ${row.getAttribute('aria-checked')}`)).toEqual(expected);
});

test('deep cell colours become brighter on a dark background only', () => {
  // The first colour gets lighter and keeps its hue: blue lies about 67% of the way from red to
  // green before and after. The pink, bright enough already, and pure black come back unchanged.
  expect(['#1F4A3C', '#D9467A', '#000000'].map((color) => brightenOnDark(color, true))).toEqual([
    '#54c8a2',
    '#D9467A',
    '#000000',
  ]);
  expect(brightenOnDark('#1F4A3C', false)).toBe('#1F4A3C');
});
