const { getDefaultConfig } = require('expo/metro-config');

const config = getDefaultConfig(__dirname);
// expo-sqlite's browser side loads its engine from a wasm file.
config.resolver.assetExts.push('wasm');
// The app never needs these folders; leaving them out keeps the bundler's first crawl short.
const ownFolders = new RegExp(
  `^${__dirname.replace(/[^\w/]/g, '\\$&')}/(dist|\\.build|\\.data|e2e|backend|supabase|tests)/`,
);
config.resolver.blockList = [ownFolders].concat(config.resolver.blockList ?? []);
// Packages and whatever draws load what they import by name when they first use it: the first screens need less than half of all
// modules. Not so the screen of a chat, which is loaded before somebody opens it, and ciphers, whose many rounds would look for
// their helpers each time. What has to be there from the start is listed in `src/shell/fromStart.ts`.
const isLazy = (file) =>
  /\/node_modules\/(?!@noble\/)|\/src\/(?!screens|shell|messages|features\/chat\/(?!notices|reporting)).*(\.tsx|\/index\.ts)$/.test(
    file,
  );
config.transformer.getTransformOptions = async () => ({
  transform: {
    experimentalImportSupport: true,
    inlineRequires: { blockList: new Proxy({}, { has: (_, file) => !isLazy(file) }) },
  },
});
// The app's settings are written into the scripts, so what was compiled with others is of no use.
const settings = Object.entries(process.env).filter(([name]) => name.startsWith('EXPO_PUBLIC_'));
if (settings.length) config.cacheVersion = JSON.stringify([config.cacheVersion, ...settings.sort()]);
module.exports = config;
