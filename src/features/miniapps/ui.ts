export { MiniAppScreen } from './MiniAppScreen';
