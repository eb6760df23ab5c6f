export { CallScreen } from './CallScreen';
export { CallsTab } from './CallsTab';
export { CallLinkScreen } from './link/CallLinkScreen';
