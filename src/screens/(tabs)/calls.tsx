import { callsView } from '@/features/calls';

export default callsView('CallsTab');
