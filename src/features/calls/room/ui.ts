export { CallRoom } from './CallRoom';
