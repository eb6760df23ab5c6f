import { bringToChats } from '@/features/chatlist/brought';
import { tabs } from '@/shell/signups';

tabs.add('me', { title: (t) => t.tabMe, icon: 'me' });
bringToChats({ to: ['/settings/devices'] });
