import { act, createEvent, fireEvent, render, screen } from '@testing-library/react';
import { RowTap, Words } from './rowParts';
import { Tap } from './Tap';

const heard: string[] = [];
const log = (what: string) => () => void heard.push(what);

/** Fires all the events of a browser for a press that lasts `ms` milliseconds and may move away. */
function press(name: string, ms: number, { moved = 0, ...how }: { moved?: number; pointerType?: string } = {}) {
  const on = screen.getByText(name);
  const at = { isPrimary: true, button: 0, pointerType: 'mouse', clientX: 5, clientY: 5, ...how };
  // The test's DOM knows the names of these events, but not their properties.
  const emit = (event: Event, more?: object) => fireEvent(on, Object.assign(event, at, more));
  emit(createEvent.pointerDown(on));
  if (moved) emit(createEvent.pointerMove(on), { clientX: 5 + moved });
  act(() => void jest.advanceTimersByTime(ms));
  if (at.pointerType === 'touch' && ms > 300) fireEvent.contextMenu(on);
  emit(createEvent.pointerUp(on));
  fireEvent.click(on);
  act(() => void jest.advanceTimersByTime(1000));
  return heard.splice(0).join(' ');
}

test('a row reports each gesture once: a press, a long press or a right click', () => {
  jest.useFakeTimers();
  const menu = { onContextMenu: (event: Event) => event.defaultPrevented || heard.push('menu') };
  render(
    <RowTap role="button" onPress={log('press')} onLongPress={log('hold')} {...menu}>
      <Words>row</Words>
      <Tap onPress={log('inner')}>
        <Words>inside</Words>
      </Tap>
    </RowTap>,
  );
  expect(press('row', 100)).toBe('press');
  expect(press('row', 400)).toBe('hold');
  expect(press('row', 400, { pointerType: 'touch' })).toBe('hold');
  expect(press('row', 400, { moved: 30 })).toBe('press');
  expect(press('inside', 400)).toBe('inner');
  fireEvent.contextMenu(screen.getByText('row'));
  expect(heard.splice(0)).toEqual(['menu']);
});
