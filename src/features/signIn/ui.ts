export { CodeScreen } from './CodeScreen';
export { LinkComputerScreen } from './LinkComputerScreen';
export { LinkDeviceScreen } from './LinkDeviceScreen';
export { PinCheckScreen } from './PinCheckScreen';
export { ProfileScreen } from './ProfileScreen';
