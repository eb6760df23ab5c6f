import { provide } from '@/shell/provided';

provide({ to: ['/app/[slug]'] });
