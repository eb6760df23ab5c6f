import { lazyViews } from '@/foundation/ui/lazyViews';

export const signInView = lazyViews(() => import('./ui'));
export { AuthLayout } from './AuthLayout';
export { OpenFrame } from './frames';
export { PhoneScreen } from './PhoneScreen';
export { Steps } from './Steps';
export { WelcomeScreen } from './WelcomeScreen';
