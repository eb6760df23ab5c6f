/** The phone's own notifications, whose buttons also work while no screen runs. The package loads with the first of them. */

import type { Notification, NotificationAndroid } from 'react-native-notify-kit';
import { withTimeout } from '@/foundation/errors';

export type NoticeData = Record<string, string>;

export interface PhoneNotice {
  channelId: string;
  id: string;
  title: string;
  body: string;
  data: NoticeData;
  android?: Partial<NotificationAndroid>;
}

export const notifyKit = () => require('react-native-notify-kit') as typeof import('react-native-notify-kit');
export const notifier = () => notifyKit().default;

/** The package takes texts for HTML. */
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

/** Shows it also when the app is left until then. An exact alarm would need a permission of its own. */
export async function showNoticeAt(timestamp: number, notice: PhoneNotice): Promise<void> {
  const { TriggerType } = notifyKit();
  const trigger = { type: TriggerType.TIMESTAMP, timestamp, alarmManager: false } as const;
  await notifier().createTriggerNotification(packed(notice), trigger);
}

/** Arrives, but neither sounds nor comes to the front: the phone waits for a summary of its group, which never follows. */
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

/** A step that hangs must not keep later calls from ringing. */
const LONGEST_STEP_MS = 10_000;
let last: Promise<unknown> = Promise.resolve();

/** For changes of what is shown already: two at once would each forget what the other has added. */
export function inTurn<T>(work: () => Promise<T>): Promise<T> {
  const done = last.then(() => withTimeout(work(), LONGEST_STEP_MS));
  last = done.catch(() => {});
  return done;
}
