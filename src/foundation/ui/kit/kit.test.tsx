import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import type { ComponentProps } from 'react';
import { View } from 'react-native';
import { layoutDirection } from '@/platform/layoutDirection';
import { Icon, type IconName } from '../icons/Icon';
import { Button, Field, HideBackContext, IconButton } from './index';

afterEach(() => {
  cleanup();
  layoutDirection.setRightToLeft(false);
});

test('a disabled button says so and cannot be pressed', () => {
  const onPress = jest.fn();
  const { rerender } = render(<Button label="Go" onPress={onPress} disabled />);
  const button = screen.getByRole('button', { name: 'Go' });
  fireEvent.click(button);
  expect([button.getAttribute('aria-disabled'), onPress.mock.calls.length]).toEqual(['true', 0]);
  rerender(<Button label="Go" onPress={onPress} />);
  fireEvent.click(button);
  expect(onPress).toHaveBeenCalledTimes(1);
});

test('the second half of a double tap does not press a button that has replaced the first one', () => {
  const pressed: string[] = [];
  const button = (label: string) => <Button key={label} label={label} onPress={() => pressed.push(label)} />;
  const { rerender } = render(button('Save'));
  const tap = (name: string, detail: number) => fireEvent.click(screen.getByRole('button', { name }), { detail });
  tap('Save', 1);
  tap('Save', 2);
  rerender(button('Delete'));
  tap('Delete', 3);
  expect(pressed).toEqual(['Save', 'Save']);
  tap('Delete', 1);
  expect(pressed).toEqual(['Save', 'Save', 'Delete']);
});

test('a field announces its error in a live region that was there before, and forwards events', () => {
  const onFocus = jest.fn();
  const field = (more?: Partial<ComponentProps<typeof Field>>) => <Field label="Phone" onFocus={onFocus} {...more} />;
  const { container, rerender } = render(field());
  const region = container.querySelector('[aria-live="polite"]');
  rerender(field({ error: 'Too short' }));
  expect(region?.textContent).toBe('Too short');
  rerender(field({ error: null, 'aria-label': 'Number' }));
  expect(region?.textContent).toBe('');
  fireEvent.focus(screen.getByRole('textbox', { name: 'Number' }));
  expect(onFocus).toHaveBeenCalledTimes(1);
});

test('Enter presses the button of the form that the field belongs to, unless the field has its own use for it', () => {
  const pressed: string[] = [];
  const press = (name: string) => () => pressed.push(name);
  render(
    <>
      <Button label="Other form" onPress={press('other')} />
      <View>
        <Field label="Name" />
        <Field label="City" onSubmitEditing={press('city')} />
        <Button variant="ghost" label="Cancel" onPress={press('cancel')} />
        <Button label="Save" onPress={press('save')} />
      </View>
    </>,
  );
  for (const name of ['Name', 'City']) fireEvent.keyDown(screen.getByRole('textbox', { name }), { key: 'Enter' });
  expect(pressed).toEqual(['save', 'city']);
});

test('a screen beside its own menu hides only its back button', () => {
  render(
    <HideBackContext value={true}>
      <IconButton icon="back" label="Back" />
      <IconButton icon="close" label="Close" />
    </HideBackContext>,
  );
  expect(screen.getAllByRole('button').map((button) => button.getAttribute('aria-label'))).toEqual(['Close']);
});

test.each(['gone', 'toString'])('an unknown icon ("%s") still takes up its space', (name) => {
  const { container } = render(<Icon name={name as IconName} size={30} />);
  const svg = container.querySelector('svg');
  expect([svg?.getAttribute('width'), svg?.getAttribute('height'), svg?.querySelector('path')]).toEqual([
    '30',
    '30',
    null,
  ]);
});

test('only icons that point along the reading direction are mirrored with it', () => {
  const { container } = render([<Icon key="1" name="back" />, <Icon key="2" name="clock" />]);
  const turn = (on: boolean) => {
    act(() => void layoutDirection.setRightToLeft(on));
    return [...container.querySelectorAll('svg')].map((svg) => getComputedStyle(svg).transform);
  };
  expect([turn(false), turn(true), turn(false)]).toEqual([
    ['', ''],
    ['scaleX(-1)', ''],
    ['', ''],
  ]);
});
