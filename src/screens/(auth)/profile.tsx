export { ProfileScreen as default } from '@/session/screens/ProfileScreen';
