/**
 * Generates the Android project in a temporary folder and compares the permissions and components that the app and
 * its packages request with the lists below. So a package that requests more is noticed here, and not by users.
 * Google's own libraries add theirs only in the real build.
 *
 * Also checks that the packages for calls fit each other, because only the real build compiles them.
 */
import { execFile } from 'node:child_process';
import { cpSync, existsSync, mkdtempSync, readFileSync, rmSync, symlinkSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import plugins from 'expo/config-plugins.js';
import { filesBelow } from './lib/tools.mjs';

const PERMISSIONS = [
  'ACCESS_COARSE_LOCATION',
  'ACCESS_FINE_LOCATION',
  'ACCESS_NETWORK_STATE',
  'ACCESS_WIFI_STATE',
  'BLUETOOTH',
  'BLUETOOTH_ADMIN',
  'CAMERA',
  'DETECT_SCREEN_CAPTURE',
  'FOREGROUND_SERVICE',
  'FOREGROUND_SERVICE_CAMERA',
  'FOREGROUND_SERVICE_LOCATION',
  'FOREGROUND_SERVICE_MEDIA_PROJECTION',
  'FOREGROUND_SERVICE_MICROPHONE',
  'INTERNET',
  'MODIFY_AUDIO_SETTINGS',
  'POST_NOTIFICATIONS',
  'READ_CONTACTS',
  'READ_EXTERNAL_STORAGE up to 32',
  'RECEIVE_BOOT_COMPLETED',
  'RECORD_AUDIO',
  'USE_BIOMETRIC',
  'USE_FINGERPRINT',
  'USE_FULL_SCREEN_INTENT',
  'VIBRATE',
  'WAKE_LOCK',
  'WRITE_EXTERNAL_STORAGE up to 32',
];
const SERVICES = [
  'ExpoFirebaseMessagingService',
  'ForegroundService (microphone|camera)',
  'LocationTaskService (location)',
  'MediaProjectionService (mediaProjection)',
  'ReceiverService',
  'TaskJobService',
];
/** Components that other apps can call. */
const OPEN_TO_OTHERS = ['AlarmPermissionBroadcastReceiver', 'MainActivity'];

const root = join(import.meta.dirname, '..');
const run = promisify(execFile);
const env = { ...process.env, CI: '1', EXPO_NO_TELEMETRY: '1', EXPO_OFFLINE: '1' };
const options = { cwd: root, env, maxBuffer: 2 ** 26 };

/**
 * Uses Expo's own template, so nothing is downloaded. Real builds name the template of their version: see README.md.
 */
async function makeProject() {
  const folder = mkdtempSync(join(tmpdir(), 'ruzuvavi-android-'));
  try {
    for (const name of ['package.json', 'app.json', 'app.config.js']) cpSync(join(root, name), join(folder, name));
    for (const name of ['node_modules', 'assets', 'modules', 'src']) symlinkSync(join(root, name), join(folder, name));
    await run('npx', ['expo', 'prebuild', '--platform', 'android', '--no-install'], { ...options, cwd: folder });
    return await manifestIn(join(folder, 'android/app'));
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}

async function manifestIn(folder) {
  const file = join(folder, 'src/main/AndroidManifest.xml');
  return existsSync(file) ? plugins.AndroidConfig.Manifest.readAndroidManifestAsync(file) : undefined;
}

async function packageFolders() {
  const ask = async (what) =>
    JSON.parse(
      (await run('npx', ['expo-modules-autolinking', what, '--platform', 'android', '--json'], options)).stdout,
    );
  const [expo, others] = await Promise.all([ask('resolve'), ask('react-native-config')]);
  return [
    ...expo.modules.flatMap(({ projects }) => projects.map(({ sourceDir }) => sourceDir)),
    ...Object.values(others.dependencies).map(({ platforms }) => platforms.android.sourceDir),
  ];
}

const lastWord = (name) => name.split('.').pop();

/** The app's own entries come first and take precedence over those of packages. */
function merged(manifests) {
  const permissions = new Map();
  const parts = new Map();
  for (const { manifest } of manifests) {
    for (const { $: entry } of [
      ...(manifest['uses-permission'] ?? []),
      ...(manifest['uses-permission-sdk-23'] ?? []),
    ]) {
      const name = entry['android:name'].replace(/^android\.permission\./, '');
      if (!permissions.has(name)) permissions.set(name, entry);
    }
    const [app = {}] = manifest.application ?? [];
    for (const kind of ['service', 'receiver', 'provider', 'activity', 'activity-alias']) {
      for (const { $: entry, 'intent-filter': filter } of app[kind] ?? []) {
        const name = lastWord(entry['android:name']);
        parts.set(name, { kind, filter, ...entry, ...parts.get(name) });
      }
    }
  }
  return { permissions, parts };
}

function compare(what, found, expected) {
  const more = found.filter((name) => !expected.includes(name));
  const less = expected.filter((name) => !found.includes(name));
  for (const name of more) console.error(`${what}: ${name} is new`);
  for (const name of less) console.error(`${what}: ${name} is missing`);
  return more.length + less.length;
}

/**
 * The classes of WebRTC that one package for calls uses and the other one lacks: some of its versions name them
 * otherwise. Most come from a library that only the real build downloads, so of those only the Java package is compared.
 */
function missingClasses() {
  const importsOf = (name) => {
    const folder = join(root, 'node_modules', name, 'android/src/main/java');
    const texts = [...filesBelow(folder)].map((file) => readFileSync(file, 'utf8')).join('\n');
    const names = [...texts.matchAll(/^import (?:static )?([\w.]+)/gm)].map(([, found]) => found);
    return { folder, names: [...new Set(names)] };
  };
  const packageOf = (name) => name.replace(/\.[A-Z].*$/, '');
  const { folder, names } = importsOf('@livekit/react-native-webrtc');
  const packages = new Set(names.map(packageOf));
  const used = importsOf('@livekit/react-native').names.filter((name) => /webrtc/i.test(name));
  if (!used.length) throw new Error('@livekit/react-native uses no class of WebRTC any more: mend this check');
  return used.filter((name) => {
    const isOwn = existsSync(join(folder, `${name.replaceAll('.', '/')}.java`));
    return !isOwn && (name.startsWith('com.oney.') || !packages.has(packageOf(name)));
  });
}

const missing = missingClasses();
if (missing.length) {
  console.error(
    `The installed @livekit/react-native-webrtc lacks what @livekit/react-native uses: ${missing.join(', ')}`,
  );
  process.exit(1);
}

const [own, folders] = await Promise.all([makeProject(), packageFolders()]);
const packages = (await Promise.all(folders.map(manifestIn))).filter(Boolean);
const { permissions, parts } = merged([own, ...packages]);
const isThere = (entry) => entry['tools:node'] !== 'remove' && entry['android:enabled'] !== 'false';

const differences =
  compare(
    'Permission',
    [...permissions]
      .filter(([, entry]) => isThere(entry))
      .map(([name, { 'android:maxSdkVersion': last }]) => (last ? `${name} up to ${last}` : name)),
    PERMISSIONS,
  ) +
  compare(
    'Service',
    [...parts]
      .filter(([, entry]) => entry.kind === 'service' && isThere(entry))
      .map(([name, { 'android:foregroundServiceType': type }]) => (type ? `${name} (${type})` : name)),
    SERVICES,
  ) +
  compare(
    'Open to other apps',
    [...parts].filter(([, entry]) => entry['android:exported'] === 'true').map(([name]) => name),
    OPEN_TO_OTHERS,
  );
if (differences) {
  console.error(
    'Either keep it out in app.json, or, if the app needs it, add it to the list in scripts/check-android.mjs.',
  );
  process.exit(1);
}
console.log(
  `${permissions.size} permissions and ${parts.size} parts of the Android app looked through: none unexpected`,
);
