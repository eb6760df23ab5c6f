export { ProfileScreen as default } from '@/features/signIn/ProfileScreen';
