/** What the check in a real browser loads into its page. */
export { toBase64 } from '../foundation/bytes';
export { RuzuCall } from '../foundation/companion';
export { appState } from './appState';
export { createTable } from './browserTable';
export { files } from './files';
export { fileCases } from './files.cases';
export { secureItems } from './secureItems';
