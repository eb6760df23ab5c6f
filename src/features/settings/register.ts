import { tabs } from '@/shell/signups';

tabs.add('me', { title: (t) => t.tabMe, icon: 'me' });
