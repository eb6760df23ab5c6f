import { activeUid } from '@/foundation/stores/account';
import { session } from '@/session/sessionState';
import { onSignOut } from '@/session/signOut';
import { onAccountReady, services } from '@/shell/signups';
import { bringToChats } from '../chatlist/brought';
import { forgetContacts, openContacts } from './contacts/contacts';
import { joinedAlertOn } from './contacts/contactsJoined';
import { usePresenceHeartbeat } from './presence/presence';

const CONTACTS_AFTER_MS = 5000;

services.add('presence', function Presence() {
  usePresenceHeartbeat();
  return null;
});

bringToChats({ to: ['/contacts', '/contact/[id]', '/new-chat'] });

// Who wants to hear of contacts that join need not open a list of them first.
onAccountReady.add('contacts', (uid) => {
  if (!joinedAlertOn()) return;
  setTimeout(() => {
    const { user } = session.get();
    if (user && user.id === uid && activeUid() === uid) openContacts(user);
  }, CONTACTS_AFTER_MS);
});

onSignOut.add('contacts', forgetContacts);
