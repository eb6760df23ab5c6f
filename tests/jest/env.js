const { TestEnvironment } = require('jest-environment-jsdom');
const { webcrypto } = require('node:crypto');

// jsdom lacks these browser APIs, so the tests use those of Node. BroadcastChannel and MessageChannel are left out,
// because they would keep the process from exiting.
const names = [
  'fetch',
  'Headers',
  'Request',
  'Response',
  'FormData',
  'Blob',
  'File',
  'AbortController',
  'AbortSignal',
  'TextEncoder',
  'TextDecoder',
  'structuredClone',
  'ReadableStream',
  'WritableStream',
  'TransformStream',
  'CompressionStream',
  'DecompressionStream',
  'Uint8Array',
  'ArrayBuffer',
];

// A worker that has nothing left to do would first free the memory of all tests. On a busy machine that takes longer
// than the 500 ms after which Jest reports a leak. One with an open timer or socket never gets here, and is reported.
if (process.connected) process.once('beforeExit', () => process.exit());

module.exports = class extends TestEnvironment {
  async setup() {
    await super.setup();
    for (const name of names) this.global[name] = globalThis[name];
    const { createObjectURL, revokeObjectURL } = URL;
    Object.assign(this.global.URL, { createObjectURL, revokeObjectURL });
    Object.defineProperty(this.global, 'crypto', { value: webcrypto, configurable: true, writable: true });
  }
};
