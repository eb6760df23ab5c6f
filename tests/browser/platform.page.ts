/** Exports for `platform.check.ts`, which runs them in a browser. */

export { RuzuCall } from '@/foundation/phone/companion';
export { toBase64 } from '@/foundation/text/bytes';
export { createStoredQueue } from '@/messaging/storedQueue';
export { appState } from '@/platform/appState';
export { createTable } from '@/platform/browserTable';
export { claims } from '@/platform/claims';
export { files } from '@/platform/files';
export { keyValue } from '@/platform/keyValue';
export { phoneLock } from '@/platform/phoneLock';
export { secureItems } from '@/platform/secureItems';
export { fileCases } from './files.cases';
