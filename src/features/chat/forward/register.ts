import { bringToChats } from '@/features/chatlist/brought';

bringToChats({ to: ['/forward'] });
