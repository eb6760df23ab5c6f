import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { Alert, type AlertButton, type AlertOptions } from 'react-native';
import { WebAlertHost } from '@/shell/AlertHost';
import { installWebAlert, showAlert } from './alerts';

const done: string[] = [];
const does = (word: string) => () => void done.push(word);
const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }));
const shown = () => screen.queryByRole('alert')?.textContent ?? '';
/** Acts as the phone's back button. */
const back = () => act(() => void fireEvent.keyUp(document, { key: 'Escape' }));
const later = () => act(() => void jest.advanceTimersByTime(1));

beforeEach(() => {
  jest.useFakeTimers();
  done.length = 0;
});
afterEach(cleanup);

test('alerts wait for the host and for each other, and an action runs after its dialog has closed', () => {
  installWebAlert();
  const go = () => {
    done.push(shown());
    showAlert('Third');
  };
  Alert.alert('First', undefined, [{ text: 'Go', onPress: go }]);
  showAlert('Second');
  render(<WebAlertHost />);
  expect(shown()).toContain('First');
  press('Go');
  expect([shown(), done]).toEqual(['SecondOK', []]);
  later();
  expect(done).toEqual(['SecondOK']);
  press('OK');
  expect(shown()).toBe('ThirdOK');
  press('OK');
  expect(shown()).toBe('');
});

const keep: AlertButton = { text: 'Keep', onPress: does('keep') };
const drop: AlertButton = { text: 'Drop', style: 'destructive', onPress: does('drop') };
const cancel: AlertButton = { text: 'Cancel', style: 'cancel', onPress: does('cancel') };
const onDismiss = does('dismissed');

test.each<[string, AlertButton[] | undefined, AlertOptions | undefined, boolean, string[]]>([
  ['no buttons', undefined, { onDismiss }, true, ['dismissed']],
  ['one button, whose action does not run', [drop], { onDismiss }, true, ['dismissed']],
  ['a cancel button', [drop, cancel], { onDismiss }, true, ['cancel']],
  ['a cancel button without an action', [drop, { text: 'No', style: 'cancel' }], { onDismiss }, true, []],
  ['two equal buttons', [keep, drop], { onDismiss }, false, []],
  ['two equal buttons, cancelable', [keep, drop], { cancelable: true, onDismiss }, true, ['dismissed']],
])('going back from an alert with %s', (_, buttons, options, closes, actions) => {
  render(<WebAlertHost />);
  act(() => showAlert('Sure?', 'Really', buttons, options));
  back();
  later();
  expect([shown() === '', done]).toEqual([closes, actions]);
});
