const preset = require('jest-expo/web/jest-preset');

// The cryptography packages ship only ES modules, so Babel must transform them too.
const [first, ...rest] = preset.transformIgnorePatterns;

module.exports = {
  preset: 'jest-expo/web',
  roots: ['<rootDir>/src', '<rootDir>/modules'],
  testEnvironment: './tests/jest/env.js',
  globalSetup: './tests/jest/backend.js',
  globalTeardown: './tests/jest/stop.js',
  setupFiles: ['./tests/jest/setup.js'],
  moduleNameMapper: { '^react-native$': 'react-native-web', '^@/(.*)$': '<rootDir>/src/$1' },
  transformIgnorePatterns: [first.replace('(.pnpm|', '(.pnpm|@noble|'), ...rest],
  watchPathIgnorePatterns: ['/.build/', '/.data/', '/dist/'],
  maxWorkers: '50%',
  // Long enough for a busy machine, but a hanging test still ends.
  testTimeout: 20_000,
};
