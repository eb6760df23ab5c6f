import { stackScreens } from '@/shell/slots';

// A chat that is opened again, from a notification or a link, comes to the front instead of standing there twice.
stackScreens.add('chat/[id]', { dangerouslySingular: (_, { id }) => String(id) });
