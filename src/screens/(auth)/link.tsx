export { LinkComputerScreen as default } from '@/session/screens/LinkComputerScreen';
