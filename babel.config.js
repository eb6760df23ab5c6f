// Expo's own `fetch` for the phone takes an answer whose connection broke for a whole one; React Native's fails, as it should.
process.env.EXPO_PUBLIC_USE_RN_FETCH = '1';

module.exports = (api) => {
  const platform = api.caller((caller) => caller?.platform);
  const isTest = api.env('test');
  return {
    presets: [['babel-preset-expo', { web: { worklets: false, reanimated: false } }]],
    plugins: [
      ...(isTest ? ['./scripts/lib/importAsRequire.cjs'] : []),
      // A browser has no second thread for animations, so it needs no copy of their code to send there.
      ...(platform === 'web'
        ? [
            ['react-native-worklets/plugin', { omitNativeOnlyData: true, substituteWebPlatformChecks: true }],
            './scripts/lib/lazyIndex.cjs',
          ]
        : []),
    ],
  };
};
