const { AndroidConfig, withAndroidManifest, withAppBuildGradle } = require('expo/config-plugins');
const withPackagePatches = require('./packagePatches');

const RECEIVER = 'app.notifee.core.NotificationReceiverActivity';

/**
 * The notification package exports the activity that handles taps to every app on the phone. Any of them could then pretend
 * that the user had typed a reply. The system reaches the activity through the notification even if it isn't exported.
 */
const withClosedReceiver = (config) =>
  withAndroidManifest(config, (config) => {
    const manifest = AndroidConfig.Manifest.ensureToolsAvailable(config.modResults);
    const app = AndroidConfig.Manifest.getMainApplicationOrThrow(manifest);
    const others = (app.activity ?? []).filter((activity) => activity.$['android:name'] !== RECEIVER);
    const closed = { 'android:name': RECEIVER, 'android:exported': 'false', 'tools:replace': 'android:exported' };
    app.activity = [...others, { $: closed }];
    return config;
  });

const SIGNED_FOR_TESTS = /(\n\s*release \{[^}]*?)\n *signingConfig signingConfigs\.debug\b.*/;

/**
 * The template signs releases with a key that everybody has. Anybody could then make an "update" that reads the app's
 * data. Without that key, a release is installable only if the build names a key of its own.
 */
const withOwnKey = (config) =>
  withAppBuildGradle(config, (config) => {
    const contents = config.modResults.contents.replace(SIGNED_FOR_TESTS, '$1');
    // Only debug builds may still use that key.
    if (contents.split('signingConfigs.debug').length > 2)
      throw new Error('The template of build.gradle has changed. Look how it signs releases.');
    config.modResults.contents = contents;
    return config;
  });

module.exports = (config) => withOwnKey(withClosedReceiver(withPackagePatches(config)));
