import { stackScreens } from '@/shell/slots';

// A chat that is opened again, from a notification or a link, moves to the front instead of being in the stack twice.
stackScreens.add('chat/[id]', { dangerouslySingular: (_, { id }) => String(id) });
