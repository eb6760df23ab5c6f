const { AndroidConfig, withAndroidManifest } = require('expo/config-plugins');

const RECEIVER = 'app.notifee.core.NotificationReceiverActivity';

/**
 * The notification package exports the activity that handles taps to every app on the phone. Any of them could then pretend
 * that the user had typed a reply. The system reaches the activity through the notification even if it isn't exported.
 */
module.exports = (config) =>
  withAndroidManifest(config, (config) => {
    const manifest = AndroidConfig.Manifest.ensureToolsAvailable(config.modResults);
    const app = AndroidConfig.Manifest.getMainApplicationOrThrow(manifest);
    const others = (app.activity ?? []).filter((activity) => activity.$['android:name'] !== RECEIVER);
    const closed = { 'android:name': RECEIVER, 'android:exported': 'false', 'tools:replace': 'android:exported' };
    app.activity = [...others, { $: closed }];
    return config;
  });
