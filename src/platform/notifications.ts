import * as system from 'expo-notifications';
import type { NoticeTap, Notifications } from './types';

const tapOf = ({ notification, actionIdentifier }: system.NotificationResponse): NoticeTap => ({
  id: notification.request.identifier,
  action: actionIdentifier === system.DEFAULT_ACTION_IDENTIFIER ? null : actionIdentifier,
  data: notification.request.content.data ?? {},
});

export const notifications: Notifications = {
  async schedule(id, at, { title, body, data, channel }) {
    await system.scheduleNotificationAsync({
      identifier: id,
      content: { title, body, data },
      trigger: { type: system.SchedulableTriggerInputTypes.DATE, date: at, channelId: channel },
    });
  },
  cancel: (id) => system.cancelScheduledNotificationAsync(id),

  async shown() {
    const presented = await system.getPresentedNotificationsAsync();
    return presented.map(({ request }) => ({ id: request.identifier, data: request.content.data ?? {} }));
  },
  dismiss: (id) => system.dismissNotificationAsync(id),

  onTap(listener) {
    const first = system.getLastNotificationResponse();
    if (first) {
      system.clearLastNotificationResponse();
      listener(tapOf(first));
    }
    const subscription = system.addNotificationResponseReceivedListener((response) => listener(tapOf(response)));
    return () => subscription.remove();
  },
};
