export { LegalDocScreen } from './LegalDocScreen';
export { LegalIndexScreen } from './LegalIndexScreen';
