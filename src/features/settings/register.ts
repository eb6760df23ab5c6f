import { provide } from '@/shell/provided';
import { tabs } from '@/shell/slots';

tabs.add('me', { title: (t) => t.tabMe, icon: 'me' });
provide({ to: ['/settings/devices'] });
