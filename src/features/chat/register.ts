import { bringToChats } from '@/features/chatlist/brought';
import { ReportSheet } from '@/features/reporting/ReportSheet';
import { services, stackScreens } from '@/shell/signups';

// A chat that is opened again, from a notification or a link, comes to the front instead of standing there twice.
stackScreens.add('chat/[id]', { dangerouslySingular: (_, { id }) => String(id) });
services.add('reports', ReportSheet);

bringToChats({ to: ['/forward', '/starred'] });
