import { adminView } from '@/features/admin';

export default adminView('DisputeKey');
