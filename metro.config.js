const { getDefaultConfig } = require('expo/metro-config');

const config = getDefaultConfig(__dirname);
// expo-sqlite's browser side loads its engine from a wasm file.
config.resolver.assetExts.push('wasm');
// The app never imports from these folders. Excluding them speeds up the bundler's first crawl.
const ownFolders = new RegExp(
  `^${__dirname.replace(/[^\w/]/g, '\\$&')}/(dist|\\.build|\\.data|e2e|backend|supabase|tests)/`,
);
config.resolver.blockList = [ownFolders].concat(config.resolver.blockList ?? []);
/** Modules of packages that the app has its own ones for in browsers. Each says why. */
const REPLACED = {
  './utils/measureLayout': 'foundation/ui/listSizes',
  './createMemoryHistory': 'shell/browserHistory',
};
// The browser's `Animated` would load these two lists at every start, but the app never uses them.
config.resolver.resolveRequest = (context, name, platform) => {
  if (platform === 'web' && /^\.\/components\/Animated(Flat|Section)List$/.test(name)) return { type: 'empty' };
  const own = platform === 'web' && REPLACED[name];
  return context.resolveRequest(context, own ? `${__dirname}/src/${own}` : name, platform);
};
const { isLazy } = require('./scripts/lib/lazyModules.cjs');
config.transformer.getTransformOptions = async (_entries, { dev, platform }) => {
  // Without this setting a phone looks for the backend on itself.
  if (platform === 'android' && !dev && !process.env.EXPO_PUBLIC_SUPABASE_URL)
    throw new Error(
      'Name the backend of this phone build in EXPO_PUBLIC_SUPABASE_URL: see "Build for a phone" in README.md',
    );
  return {
    transform: {
      experimentalImportSupport: true,
      inlineRequires: { blockList: new Proxy({}, { has: (_, file) => !isLazy(file) }) },
    },
  };
};
// Modules that the browser needs only after its first screen get ids from FIRST_LATER_ID on, by which the build finds
// them: see `scripts/lib/laterScript.mjs`.
const { FIRST_LATER_ID, comesLater } = require('./scripts/lib/laterModules.cjs');
const { createModuleIdFactory } = config.serializer;
config.serializer.createModuleIdFactory = () => {
  const idOf = createModuleIdFactory();
  return (file, context) => idOf(file, context) + (comesLater(file) ? FIRST_LATER_ID : 0);
};
// The settings are compiled into the scripts, so builds with other settings must not share their cache.
const settings = Object.entries(process.env).filter(([name]) => name.startsWith('EXPO_PUBLIC_'));
if (settings.length) config.cacheVersion = JSON.stringify([config.cacheVersion, ...settings.sort()]);
module.exports = config;
