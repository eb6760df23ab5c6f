const { TestEnvironment } = require('jest-environment-jsdom');
const { webcrypto } = require('node:crypto');
const { setFlagsFromString } = require('node:v8');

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

// By default, a worker collects up to a gigabyte of garbage. On a busy machine the system needs longer to free that than
// the 500 ms after which Jest reports a leak.
setFlagsFromString('--heap-growing-percent=50');
// For the same reason, a worker that has nothing left to do skips the rest of its own clean-up. One with an open timer or
// socket never gets here, and is reported.
if (process.connected) process.once('beforeExit', () => process.kill(process.pid, 'SIGKILL'));

module.exports = class extends TestEnvironment {
  async setup() {
    await super.setup();
    for (const name of names) this.global[name] = globalThis[name];
    const { createObjectURL, revokeObjectURL } = URL;
    Object.assign(this.global.URL, { createObjectURL, revokeObjectURL });
    Object.defineProperty(this.global, 'crypto', { value: webcrypto, configurable: true, writable: true });
  }
};
