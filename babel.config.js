// On the phone, Expo's own `fetch` takes a broken-off response for a complete one. React Native's fails, as it should.
process.env.EXPO_PUBLIC_USE_RN_FETCH = '1';

module.exports = (api) => {
  const platform = api.caller((caller) => caller?.platform);
  const isTest = api.env('test');
  return {
    presets: [['babel-preset-expo', { web: { worklets: false, reanimated: false } }]],
    plugins: [
      ...(isTest ? ['./scripts/lib/importAsRequire.cjs'] : []),
      // Browsers run animations on the main thread, so they need no copy of the code for a second thread.
      ...(platform === 'web'
        ? [
            ['react-native-worklets/plugin', { omitNativeOnlyData: true, substituteWebPlatformChecks: true }],
            './scripts/lib/lazyIndex.cjs',
          ]
        : []),
    ],
  };
};
