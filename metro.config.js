const { getDefaultConfig } = require('expo/metro-config');

const config = getDefaultConfig(__dirname);
// expo-sqlite's browser side loads its engine from a wasm file.
config.resolver.assetExts.push('wasm');
// The app never needs these folders; leaving them out keeps the bundler's first crawl short.
const ownFolders = new RegExp(
  `^${__dirname.replace(/[^\w/]/g, '\\$&')}/(dist|\\.build|\\.data|e2e|backend|supabase|tests)/`,
);
config.resolver.blockList = [ownFolders].concat(config.resolver.blockList ?? []);
module.exports = config;
