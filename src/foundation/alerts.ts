/**
 * The app's alerts: small dialogs that the app draws itself, one at a time and in the order in which they were raised.
 * This file owns those that wait while nothing can draw them; the host in the shell owns the rest.
 */
import { Alert, type AlertButton, type AlertOptions } from 'react-native';

export interface QueuedAlert {
  /** Counts up in the order in which alerts were raised. */
  id: number;
  title?: string;
  message?: string;
  /** Never empty. */
  buttons: readonly AlertButton[];
  options?: AlertOptions;
}

type Adder = (...alerts: QueuedAlert[]) => void;

const waiting: QueuedAlert[] = [];
let addToHost: Adder | undefined;
let raised = 0;

/** Raises an alert and returns at once. The chosen button's action runs after the dialog has closed. */
export function showAlert(title: string, message?: string, buttons?: AlertButton[], options?: AlertOptions): void {
  raised += 1;
  const alert = { id: raised, title, message, buttons: buttons?.length ? buttons : [{ text: 'OK' }], options };
  if (addToHost) addToHost(alert);
  else waiting.push(alert);
}

/** Gives what waits, and all that comes, to the host; returns the way to stop. */
export function attachAlertHost(add: Adder): () => void {
  addToHost = add;
  if (waiting.length) add(...waiting.splice(0));
  return () => {
    if (addToHost === add) addToHost = undefined;
  };
}

/** What a tap outside the dialog or the back button does; null when the alert insists on one of its buttons. */
export function dismissal({ buttons, options }: QueuedAlert): { action?: () => void } | null {
  const cancel = buttons.find((button) => button.style === 'cancel');
  if (cancel) return { action: cancel.onPress };
  if (options?.cancelable === true || buttons.length === 1) return { action: options?.onDismiss };
  return null;
}

/** Libraries and habits call the platform's own alert: it leads here too, and would do nothing in the browser. */
export function installWebAlert(): void {
  Alert.alert = showAlert;
}
