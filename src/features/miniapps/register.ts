import { onSignOut } from '@/foundation/stores/signOutSteps';
import { forgetStored } from './storage';

onSignOut.add('miniApps', forgetStored);
