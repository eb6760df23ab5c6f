import { smallText } from '@/i18n/smallText';
import { deskTabs } from '@/shell/slots';

deskTabs.add('desk', { title: (_, lang) => smallText(lang, 'dashboard'), icon: 'store' });
deskTabs.add('desk-orders', { title: (_, lang) => smallText(lang, 'ordersCustomers'), icon: 'file' });
deskTabs.add('desk-products', { title: (_, lang) => smallText(lang, 'products'), icon: 'grid' });
deskTabs.add('desk-sales', { title: (_, lang) => smallText(lang, 'sales'), icon: 'wallet' });
