export { MeScreen as default } from '@/features/settings/MeScreen';
