import { provide } from '@/shell/provided';
import { services } from '@/shell/slots';
import { ShareInbox } from './sharing/ShareInbox';

services.add('shareInbox', ShareInbox);
provide({ to: ['/my-qr', '/scan'] });
