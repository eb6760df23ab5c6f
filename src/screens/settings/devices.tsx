export { DevicesScreen as default } from '@/keys/screens/DevicesScreen';
