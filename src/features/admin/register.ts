import { listNotices, meRows, services } from '@/shell/slots';
import { AdminRow } from './AdminRow';
import { BanCheck } from './notices/BanCheck';
import { NoticeBanner } from './notices/NoticeBanner';

listNotices.add('team', NoticeBanner);
services.add('banCheck', BanCheck);
meRows.add('admin', AdminRow);
