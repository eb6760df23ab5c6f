export { WelcomeScreen as default } from '@/features/signIn';
