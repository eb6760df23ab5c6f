/**
 * The app's own alert dialogs, shown one at a time in the order of the calls.
 * This file queues them until the host in the shell is mounted.
 */
import { Alert, type AlertButton, type AlertOptions } from 'react-native';

export interface QueuedAlert {
  /** Increases with each alert. */
  id: number;
  title?: string;
  message?: string;
  /** Never empty. */
  buttons: readonly AlertButton[];
  options?: AlertOptions;
}

type Adder = (...alerts: QueuedAlert[]) => void;

const queue: QueuedAlert[] = [];
let addToHost: Adder | undefined;
let alertCount = 0;

/** Shows an alert and returns at once. The chosen button's action runs after the dialog has closed. */
export function showAlert(title: string, message?: string, buttons?: AlertButton[], options?: AlertOptions): void {
  alertCount += 1;
  const alert = { id: alertCount, title, message, buttons: buttons?.length ? buttons : [{ text: 'OK' }], options };
  if (addToHost) addToHost(alert);
  else queue.push(alert);
}

/** Resolves once the user has closed the alert, which a window that opens at once would cover. */
export const showAlertFirst = (message: string): Promise<void> =>
  new Promise((resolve) => showAlert('', message, [{ text: 'OK', onPress: () => resolve() }], { onDismiss: resolve }));

export interface Question {
  title?: string;
  message?: string;
  /** The button that goes on. */
  action: string;
  onConfirm: () => unknown;
  /** Also runs when the dialog is dismissed. */
  onCancel?: () => void;
  /** False for actions that lose nothing. Others have a red button. */
  isDestructive?: boolean;
}

/** Asks before an action, with a button to cancel. */
export function confirm(
  { cancel }: { cancel: string },
  { title = '', message, action, onConfirm, onCancel, isDestructive = true }: Question,
): void {
  showAlert(title, message, [
    { text: cancel, style: 'cancel', onPress: onCancel },
    { text: action, style: isDestructive ? 'destructive' : 'default', onPress: () => void onConfirm() },
  ]);
}

/** The text for an error. Without one, the user reads the general text. */
export type FailureReason = (error: unknown) => string | false | undefined;

/**
 * Runs an action and tells the user if it failed, with the general text unless `reason` finds a better one. Resolves to
 * whether it succeeded.
 */
export async function attempt(
  { actionFailed }: { actionFailed: string },
  action: () => Promise<unknown>,
  reason?: FailureReason,
): Promise<boolean> {
  try {
    await action();
    return true;
  } catch (error) {
    showAlert('', reason?.(error) || actionFailed);
    return false;
  }
}

/** Passes the queued and all later alerts to the host. Returns a function that detaches the host. */
export function attachAlertHost(add: Adder): () => void {
  addToHost = add;
  if (queue.length) add(...queue.splice(0));
  return () => {
    if (addToHost === add) addToHost = undefined;
  };
}

/** What a tap outside the dialog or the back button does. Null if the user has to choose a button. */
export function dismissal({ buttons, options }: QueuedAlert): { action?: () => void } | null {
  const cancel = buttons.find((button) => button.style === 'cancel');
  if (cancel) return { action: cancel.onPress };
  if (options?.cancelable === true || buttons.length === 1) return { action: options?.onDismiss };
  return null;
}

/** Redirects the platform's `Alert.alert`, which libraries call and which does nothing in the browser. */
export function installWebAlert(): void {
  Alert.alert = showAlert;
}
