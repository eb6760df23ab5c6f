export { EncryptionScreen as default } from '@/keys/screens/EncryptionScreen';
