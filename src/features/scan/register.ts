import { services } from '@/shell/slots';
import { ShareInbox } from './sharing/ShareInbox';

services.add('shareInbox', ShareInbox);
