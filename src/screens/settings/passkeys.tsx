export { PasskeysScreen as default } from '@/keys/screens/PasskeysScreen';
