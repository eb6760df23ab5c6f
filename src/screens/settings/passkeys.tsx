export { PasskeysScreen as default } from '@/features/security/PasskeysScreen';
