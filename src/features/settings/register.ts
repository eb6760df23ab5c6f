import { onPrefsRestored } from '@/foundation/stores/prefs';
import '@/session/extras';
import { provide } from '@/shell/provided';
import { onAccountReady, onAccountStart, tabs } from '@/shell/slots';
import { offerCallSetup } from './callSetupOffer';
import { recordLegalAcceptance } from './legal/acceptance';
import { applyQuietHours } from './quietHours';

tabs.add('me', { title: (t) => t.tabMe, icon: 'me' });
provide({
  to: [
    '/profile-edit',
    '/settings/badge',
    '/settings/blocked',
    '/settings/calls',
    '/settings/chats',
    '/settings/devices',
    '/settings/encryption',
    '/settings/extras',
    '/settings/notifications',
    '/settings/passkeys',
    '/settings/pin',
    '/settings/privacy',
    '/settings/storage',
    '/settings/transfer',
    '/help',
    '/legal',
    '/legal/[doc]',
  ],
});

onAccountStart.add('legal', recordLegalAcceptance);
onAccountStart.add('quietHours', applyQuietHours);
onPrefsRestored.add('quietHours', applyQuietHours);
onAccountReady.add('callSetup', offerCallSetup);
