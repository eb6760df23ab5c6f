const { TestEnvironment } = require('jest-environment-jsdom');
const { webcrypto } = require('node:crypto');

// The simulated page lacks what every browser of today has; Node's own take its place. BroadcastChannel and
// MessageChannel stay out: with them a run never ends.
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

module.exports = class extends TestEnvironment {
  async setup() {
    await super.setup();
    for (const name of names) this.global[name] = globalThis[name];
    const { createObjectURL, revokeObjectURL } = URL;
    Object.assign(this.global.URL, { createObjectURL, revokeObjectURL });
    Object.defineProperty(this.global, 'crypto', { value: webcrypto, configurable: true, writable: true });
  }
};
