import { tabs } from '@/shell/slots';

tabs.add('discover', { title: (t) => t.tabDiscover, icon: 'discover' });
