import { AppRegistry } from 'react-native';
import { LIVE_TASK } from '../../modules/ruzu-call/phone/liveTask';
import type { PendingReply } from './push/notificationReplies';

// The phone may start the script for this task alone, without any screen, so the task loads only what it needs.
AppRegistry.registerHeadlessTask('RuzuReply', () => async (reply: PendingReply) => {
  await require('./push/notificationReplies')
    .sendReply(reply)
    .catch(() => {});
});

try {
  (require('./push/background') as typeof import('./push/background')).listen();
} catch (error) {
  console.warn('This phone makes no notifications of its own', error);
}

try {
  (require('expo-task-manager') as typeof import('expo-task-manager')).defineTask(LIVE_TASK, ({ data }) =>
    require('../../modules/ruzu-call/phone/liveLocation').hear(data),
  );
} catch (error) {
  console.warn('This phone shares no live location', error);
}

(require('./routeMatching') as typeof import('./routeMatching')).speedUpRouter();
require('expo-router/entry');
