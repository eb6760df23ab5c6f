import { provide } from '@/shell/provided';
import { listNotices, meRows, services } from '@/shell/slots';
import { AdminRow } from './AdminRow';
import { BanCheck } from './notices/BanCheck';
import { NoticeBanner } from './notices/NoticeBanner';

listNotices.add('team', NoticeBanner);
services.add('banCheck', BanCheck);
meRows.add('admin', AdminRow);
provide({
  to: [
    '/admin/announcements',
    '/admin/audit',
    '/admin/badges',
    '/admin/channels',
    '/admin/dispute-key',
    '/admin/disputes',
    '/admin/official',
    '/admin/payments',
    '/admin/referrals',
    '/admin/reports',
    '/admin/team',
    '/admin/usage',
    '/admin/users',
  ],
});
