import { nearbyView } from '@/features/nearby';

export default nearbyView('NearbyScreen');
