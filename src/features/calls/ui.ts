export { CallScreen } from './CallScreen';
export { CallsTab } from './CallsTab';
