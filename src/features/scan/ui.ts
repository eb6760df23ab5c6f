export { MyQrScreen } from './MyQrScreen';
export { PersonLinkScreen } from './PersonLinkScreen';
export { ScanScreen } from './ScanScreen';
export { ShareInScreen } from './sharing/ShareInScreen';
