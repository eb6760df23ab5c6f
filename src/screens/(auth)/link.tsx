export { LinkComputerScreen as default } from '@/features/signIn/LinkComputerScreen';
