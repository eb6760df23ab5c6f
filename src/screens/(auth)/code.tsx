export { CodeScreen as default } from '@/features/signIn/CodeScreen';
