import { type Href, router, useNavigation } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { attempt } from '@/foundation/alerts';
import type { Path } from '@/foundation/links/path';
import { Icon, type IconName } from '@/foundation/ui/icons/Icon';
import { IconButton, Tap, Title, Wordmark } from '@/foundation/ui/kit';
import { Sheet, type SheetOption } from '@/foundation/ui/sheets';
import { colors, fs } from '@/foundation/ui/theme';
import { useDesktop } from '@/foundation/ui/wideLayout';
import { useI18n } from '@/i18n/engine';
import { smallText } from '@/i18n/smallText';
import { chatList } from '@/messaging/list/chatList';
import { openNotes } from '@/messaging/list/chatNames';
import { openChat } from '@/messaging/list/openChat';

const go = (path: Href) => router.push(path);

/** The header of the chats tab. */
export function ChatsHeader({ hasShop }: { hasShop: boolean }) {
  const { t, lang } = useI18n();
  const [isOpen, setOpen] = useState(false);
  const link = (icon: IconName, label: string, path: Path): SheetOption => ({ icon, label, onPress: () => go(path) });
  const navigation = useNavigation();
  const writeToMyself = () =>
    attempt(t, async () => {
      const conv = await openNotes(chatList.get().chats);
      // The user may have left this screen while the chat was being created.
      if (navigation.isFocused()) openChat(conv);
    });
  const options: SheetOption[] = [
    link('user', t.editProfile, '/profile-edit'),
    hasShop ? link('store', t.myShop, '/business/shop') : link('store', t.businessTools, '/business'),
    link('sparkle', 'Ruzu AI', '/ai'),
    { icon: 'edit', label: smallText(lang, 'notesMenu'), onPress: writeToMyself },
    link('group', t.newGroup, '/new-group'),
    link('star', t.starredMessages, '/starred'),
    link('laptop', t.linkedDevices, '/settings/devices'),
    link('me', t.tabMe, '/me'),
  ];

  return (
    <View style={styles.bar}>
      <View style={styles.name}>
        {/* In a wide window the app's name is already above the navigation. */}
        {useDesktop() ? <Title style={styles.title}>{t.tabChats}</Title> : <Wordmark size={28} />}
      </View>
      <IconButton icon="scan" label={t.scanQr} onPress={() => go('/scan')} />
      <Tap role="button" aria-label={t.newChat} onPress={() => go('/contacts')} style={styles.target}>
        {({ pressed }) => (
          <View style={[styles.newChat, pressed && styles.pressed]}>
            <Icon name="plus" size={22} color={colors.white} strokeWidth={2.2} />
          </View>
        )}
      </Tap>
      <IconButton icon="more" label={t.more} onPress={() => setOpen(true)} />
      <Sheet visible={isOpen} onClose={() => setOpen(false)} options={options} />
    </View>
  );
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', alignItems: 'center', minHeight: 59, paddingStart: 16, paddingEnd: 6 },
  name: { flex: 1, alignItems: 'flex-start' },
  title: { fontSize: fs(24) },
  target: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center', borderRadius: 22 },
  newChat: {
    width: 36,
    height: 36,
    borderRadius: 18,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.primary,
  },
  pressed: { opacity: 0.8 },
});
