import { bringToChats } from '@/features/chatlist/brought';

bringToChats({ to: ['/new-group', '/group/[id]'] });
