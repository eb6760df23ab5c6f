import { provide } from '@/shell/provided';

provide({ to: ['/tontine', '/tontine/[id]'] });
