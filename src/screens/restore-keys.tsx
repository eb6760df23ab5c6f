export { RestoreKeysScreen as default } from '@/features/security/RestoreKeysScreen';
