/** What the check in a real browser loads into its page. */
export { toBase64 } from '../foundation/bytes';
export { RuzuCall } from '../foundation/companion';
export { createStoredQueue } from '../messaging/storedQueue';
export { appState } from './appState';
export { createTable } from './browserTable';
export { claims } from './claims';
export { files } from './files';
export { fileCases } from './files.cases';
export { phoneLock } from './phoneLock';
export { secureItems } from './secureItems';
