export { EncryptionScreen as default } from '@/features/security/EncryptionScreen';
