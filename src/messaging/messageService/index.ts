/** The backend's calls about messages. Each throws the backend's error as it came, unless it says otherwise. */
export { newId } from '@/foundation/text/ids';
export * from './actions';
export * from './delivered';
export * from './reading';
export * from './search';
export * from './sending';
export { wholeRow } from './sentRows';
export * from './sideRows';
