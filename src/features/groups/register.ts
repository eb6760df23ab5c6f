import { provide } from '@/shell/provided';
import { myCommunities } from './communities/communityService';

provide({ to: ['/new-group', '/group/[id]', '/communities'], myCommunities });
