export { TransferScreen as default } from '@/features/security/TransferScreen';
