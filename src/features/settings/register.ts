import { router } from 'expo-router';
import { backdrops, chatMenu } from '@/features/chat';
import { onPrefsRestored } from '@/foundation/stores/prefs';
import '@/session/extras';
import { onAccountReady, onAccountStart, onOfferRestore, stackScreens, tabs } from '@/shell/slots';
import { backUpLater, offerRestore } from './backup/backupStart';
import { offerCallSetup } from './callSetupOffer';
import { Wallpaper } from './chatTheme/Wallpaper';
import { recordLegalAcceptance } from './legal/acceptance';
import { applyQuietHours } from './quietHours';

tabs.add('me', { title: (t) => t.tabMe, icon: 'me' });

onAccountStart.add('legal', (uid) => recordLegalAcceptance(uid));
onAccountStart.add('quietHours', applyQuietHours);
onPrefsRestored.add('quietHours', applyQuietHours);
onAccountReady.add('callSetup', (uid) => offerCallSetup(uid));
onOfferRestore.add('chatBackup', (...offer) => offerRestore(...offer));
stackScreens.add('restore-backup', { options: { gestureEnabled: false } });
onAccountReady.add('chatBackup', (uid) => backUpLater(uid));

backdrops.add('wallpaper', Wallpaper);
chatMenu.add('theme', ({ conv, t }) => ({
  icon: 'palette',
  label: t.chatTheme,
  onPress: () => router.push({ pathname: '/wallpaper', params: { conv } }),
}));
