const preset = require('jest-expo/web/jest-preset');

// The cryptography packages ship modern modules only, so they must pass through the compiler as well.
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
  // Patience for a busy machine; what hangs still ends.
  testTimeout: 20_000,
};
