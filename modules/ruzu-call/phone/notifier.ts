/**
 * Notifications that the phone creates itself. Their buttons work even while no screen is running. The package loads on
 * first use.
 */

import type { Notification, NotificationAndroid } from 'react-native-notify-kit';
import { withTimeout } from '@/foundation/errors';

export type NoticeData = Record<string, string>;

interface PhoneNotice {
  channelId: string;
  id: string;
  title: string;
  body: string;
  data: NoticeData;
  android?: Partial<NotificationAndroid>;
}

export const notifyKit = () => require('react-native-notify-kit') as typeof import('react-native-notify-kit');
export const notifier = () => notifyKit().default;

/** The package interprets texts as HTML. */
export const asHtml = (text: string): string =>
  text.replace(/[&<>]/g, (sign) => `&#${sign.charCodeAt(0)};`).replace(/\n/g, '<br>');

export const OPENS_APP = { launchActivity: 'default' };

const packed = ({ id, title, body, data, channelId, android }: PhoneNotice): Notification => ({
  id,
  title: asHtml(title),
  body: asHtml(body),
  data,
  android: {
    channelId,
    smallIcon: 'notification_icon',
    color: '#B2432A',
    pressAction: { id: 'default', ...OPENS_APP },
    ...android,
  },
});

export async function showNotice(notice: PhoneNotice): Promise<void> {
  await notifier().displayNotification(packed(notice));
}

/** Shows a notification later, even if the user has left the app by then. An exact time would need another permission. */
export async function showNoticeAt(timestamp: number, notice: PhoneNotice): Promise<void> {
  const { TriggerType } = notifyKit();
  const trigger = { type: TriggerType.TIMESTAMP, timestamp, alarmManager: false } as const;
  await notifier().createTriggerNotification(packed(notice), trigger);
}

/** Options for a notification without sound or popup: the phone waits for a summary of its group, which never comes. */
export const silently = (): Partial<NotificationAndroid> => ({
  groupId: 'silent',
  groupAlertBehavior: notifyKit().AndroidGroupAlertBehavior.SUMMARY,
});

export const hideNotice = (id: string): Promise<void> => notifier().cancelNotification(id);

export async function shownNotices(): Promise<{ id: string; data: NoticeData }[]> {
  const shown = await notifier().getDisplayedNotifications();
  return shown.flatMap(({ id, notification }: { id?: string; notification: Notification }) =>
    id ? [{ id, data: (notification.data ?? {}) as NoticeData }] : [],
  );
}

/** The timeout of a step. A step that hangs must not keep later calls from ringing. */
const LONGEST_STEP_MS = 10_000;
let last: Promise<unknown> = Promise.resolve();

/** Runs changes to the notifications one after the other. Simultaneous ones would overwrite each other's lines. */
export function inTurn<T>(work: () => Promise<T>): Promise<T> {
  const done = last.then(() => withTimeout(work(), LONGEST_STEP_MS));
  last = done.catch(() => {});
  return done;
}
