import { provide } from '@/shell/provided';
import { myCommunities } from './communities/communityService';

provide({ myCommunities });
