export { TransferScreen as default } from '@/keys/screens/TransferScreen';
