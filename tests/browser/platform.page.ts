/** What the check in a real browser loads into its page. */

export { RuzuCall } from '@/foundation/phone/companion';
export { toBase64 } from '@/foundation/text/bytes';
export { createStoredQueue } from '@/messaging/storedQueue';
export { appState } from '@/platform/appState';
export { createTable } from '@/platform/browserTable';
export { claims } from '@/platform/claims';
export { files } from '@/platform/files';
export { phoneLock } from '@/platform/phoneLock';
export { secureItems } from '@/platform/secureItems';
export { fileCases } from './files.cases';
