import { bringToChats } from '@/features/chatlist/brought';
import { stackScreens } from '@/shell/signups';

// A chat that is opened again, from a notification or a link, comes to the front instead of standing there twice.
stackScreens.add('chat/[id]', { getId: ({ params }) => params?.id });

bringToChats({ to: ['/forward'] });
