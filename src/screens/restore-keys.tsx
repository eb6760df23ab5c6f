export { RestoreKeysScreen as default } from '@/keys/screens/RestoreKeysScreen';
