import { activeUid } from '@/foundation/stores/account';
import { onSignOut } from '@/foundation/stores/signOutSteps';
import { smallText } from '@/i18n/smallText';
import { session } from '@/session/sessionState';
import { launchActions, onAccountReady, services } from '@/shell/slots';
import { forgetContacts, openContacts } from './contacts/contacts';
import { joinedAlertOn } from './contacts/contactsJoined';
import { usePresenceHeartbeat } from './presence/presence';

const CONTACTS_AFTER_MS = 5000;

services.add('presence', function Presence() {
  usePresenceHeartbeat();
  return null;
});

launchActions.add('msg', { title: (lang) => smallText(lang, 'qaMsg'), href: '/contacts' });

// Alerts about contacts who joined must work without opening a contact list first.
onAccountReady.add('contacts', (uid) => {
  if (!joinedAlertOn()) return;
  setTimeout(() => {
    const { user } = session.get();
    if (user && user.id === uid && activeUid() === uid) openContacts(user);
  }, CONTACTS_AFTER_MS);
});

onSignOut.add('contacts', () => forgetContacts());
