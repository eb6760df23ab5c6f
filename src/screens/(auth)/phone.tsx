export { PhoneScreen as default } from '@/features/signIn';
