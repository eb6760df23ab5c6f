export { PhoneScreen as default } from '@/session/screens/PhoneScreen';
