const { TestEnvironment } = require('jest-environment-jsdom');
// Loaded before its functions are replaced below: `getComputedStyle` keeps the original, because it needs all style rules.
require('jsdom');
const { matchesDontThrow } = require('jsdom/lib/jsdom/living/helpers/selectors');
const styleRules = require('jsdom/lib/jsdom/living/helpers/style-rules');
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

// To learn whether an element is visible, jsdom compares each of its ancestors with every style rule. So one search by role
// took a second, and on a busy machine longer than the tests wait. Only rules that set the visibility matter there.
styleRules.forEachMatchingSheetRuleOfElement = (element, onRule) => {
  const visit = (rules) => {
    for (const rule of rules) {
      if (rule.media) {
        if (Array.from(rule.media).includes('screen')) visit(rule.cssRules);
      } else if (rule.style?.visibility && matchesDontThrow(element, rule.selectorText)) onRule(rule);
    }
  };
  for (const { cssRules } of element._ownerDocument.styleSheets._list) visit(cssRules);
};

module.exports = class extends TestEnvironment {
  async setup() {
    await super.setup();
    for (const name of names) this.global[name] = globalThis[name];
    const { createObjectURL, revokeObjectURL } = URL;
    Object.assign(this.global.URL, { createObjectURL, revokeObjectURL });
    Object.defineProperty(this.global, 'crypto', { value: webcrypto, configurable: true, writable: true });
  }
};
