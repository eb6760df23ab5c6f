import { AppRegistry } from 'react-native';
import type { PendingReply } from './push/quickReplies';

// The phone may start the script for this alone, without any screen, so it comes first and loads only what it needs.
AppRegistry.registerHeadlessTask('RuzuReply', () => async (reply: PendingReply) => {
  await require('./push/quickReplies')
    .sendReply(reply)
    .catch(() => {});
});

require('expo-router/entry');
