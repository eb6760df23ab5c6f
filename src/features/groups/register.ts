import { provide } from '@/shell/provided';

provide({ to: ['/new-group', '/group/[id]'] });
