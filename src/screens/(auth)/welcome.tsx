export { WelcomeScreen as default } from '@/session/screens/WelcomeScreen';
