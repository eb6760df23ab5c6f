const { readFileSync, renameSync, writeFileSync } = require('node:fs');
const { join } = require('node:path');
const { withDangerousMod } = require('expo/config-plugins');

/** Small changes to the packages' Android sources, for what they have no setting for. */
const PATCHES = [
  {
    // Otherwise every page in a web view can use the camera and the microphone as soon as the app may.
    file: 'react-native-webview/android/src/main/java/com/reactnativecommunity/webview/RNCWebChromeClient.java',
    lines: [
      ['androidPermission = Manifest.permission.RECORD_AUDIO;', 'androidPermission = null; // no microphone for pages'],
      ['androidPermission = Manifest.permission.CAMERA;', 'androidPermission = null; // no camera for pages'],
    ],
  },
  {
    // Otherwise shared text files get lost, and so do the texts that other apps share along with files. The package is
    // built from its sources because package.json names it under `buildFromSource`.
    file: 'expo-sharing/android/src/main/java/expo/modules/sharing/dataParsers/SimpleShareIntentDataParser.kt',
    lines: [
      ['if (type == "text/plain") {', 'if (type == "text/plain" && !intent.hasExtra(Intent.EXTRA_STREAM)) {'],
      [
        'listOfNotNull(uri?.let { createUriPayload(context, it, type) })',
        'listOfNotNull(uri?.let { createUriPayload(context, it, type) }) + captionOf(intent)',
      ],
      [
        'return uris?.map { createUriPayload(context, it, type) } ?: emptyList()',
        'return (uris?.map { createUriPayload(context, it, type) } ?: emptyList()) + captionOf(intent)',
      ],
      [
        'private fun createUriPayload(',
        `private fun captionOf(intent: Intent): List<SharePayload> {
      val text = intent.getStringExtra(Intent.EXTRA_TEXT) ?: return emptyList()
      return listOf(SharePayload().apply { value = text })
    }

    private fun createUriPayload(`,
      ],
    ],
  },
];

function patch(folder, { file, lines }) {
  const path = join(folder, file);
  const source = readFileSync(path, 'utf8');
  let patched = source;
  for (const [before, after] of lines) {
    if (patched.includes(after)) continue;
    if (!patched.includes(before))
      throw new Error(`${file} has changed. Look whether it still needs the patch for: ${before}`);
    patched = patched.replace(before, () => after);
  }
  if (patched === source) return;
  // A new file, because package managers link the same one into several projects.
  writeFileSync(`${path}.new`, patched);
  renameSync(`${path}.new`, path);
}

module.exports = (config) =>
  withDangerousMod(config, [
    'android',
    (config) => {
      for (const one of PATCHES) patch(join(config.modRequest.projectRoot, 'node_modules'), one);
      return config;
    },
  ]);
