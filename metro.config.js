const { getDefaultConfig } = require('expo/metro-config');

const config = getDefaultConfig(__dirname);
// expo-sqlite's browser side loads its engine from a wasm file.
config.resolver.assetExts.push('wasm');
// The app never needs these folders; leaving them out keeps the bundler's first crawl short.
const ownFolders = new RegExp(
  `^${__dirname.replace(/[^\w/]/g, '\\$&')}/(dist|\\.build|\\.data|e2e|backend|supabase|tests)/`,
);
config.resolver.blockList = [ownFolders].concat(config.resolver.blockList ?? []);
// The app's settings are written into the scripts, so what was compiled with others is of no use.
const settings = Object.entries(process.env).filter(([name]) => name.startsWith('EXPO_PUBLIC_'));
if (settings.length) config.cacheVersion = JSON.stringify([config.cacheVersion, ...settings.sort()]);
module.exports = config;
