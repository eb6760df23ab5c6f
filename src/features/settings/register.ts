import { router } from 'expo-router';
import { backdrops, chatMenu } from '@/features/chat';
import { onPrefsRestored } from '@/foundation/stores/prefs';
import '@/session/extras';
import { provide } from '@/shell/provided';
import { onAccountReady, onAccountStart, onOfferRestore, stackScreens, tabs } from '@/shell/slots';
import { backUpLater, offerRestore } from './backup/backupStart';
import { offerCallSetup } from './callSetupOffer';
import { Wallpaper } from './chatTheme/Wallpaper';
import { recordLegalAcceptance } from './legal/acceptance';
import { applyQuietHours } from './quietHours';

tabs.add('me', { title: (t) => t.tabMe, icon: 'me' });
provide({
  to: [
    '/profile-edit',
    '/settings/backup',
    '/settings/badge',
    '/settings/blocked',
    '/settings/calls',
    '/settings/chats',
    '/settings/delete-account',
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
    '/wallpaper',
  ],
});

onAccountStart.add('legal', recordLegalAcceptance);
onAccountStart.add('quietHours', applyQuietHours);
onPrefsRestored.add('quietHours', applyQuietHours);
onAccountReady.add('callSetup', offerCallSetup);
onOfferRestore.add('chatBackup', offerRestore);
stackScreens.add('restore-backup', { options: { gestureEnabled: false } });
onAccountReady.add('chatBackup', backUpLater);

backdrops.add('wallpaper', Wallpaper);
chatMenu.add('theme', ({ conv, t }) => ({
  icon: 'palette',
  label: t.chatTheme,
  onPress: () => router.push({ pathname: '/wallpaper', params: { conv } }),
}));
