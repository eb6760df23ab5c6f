/** Backend requests for messages. Each throws the backend's error unchanged, unless its comment says otherwise. */
export { newId } from '@/foundation/text/ids';
export * from './actions';
export * from './delivered';
export * from './reading';
export * from './search';
export * from './searchLoading';
export * from './sending';
export { completeRow } from './sentRows';
export * from './sideRows';
