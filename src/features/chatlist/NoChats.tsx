import { type Href, router } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Body, Button, Title } from '@/foundation/ui/kit';
import { shareText } from '@/foundation/ui/share';
import { colors, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';

/** Replaces the chat list until the first chat exists. */
export function NoChats({ name }: { name: string }) {
  const { t } = useI18n();
  const go = (path: Href) => () => router.push(path);
  return (
    <View style={styles.panel}>
      <View aria-hidden style={styles.tiles}>
        <View style={[styles.tile, styles.left]}>
          <Icon name="heart" size={26} color={colors.forest} />
        </View>
        <View style={[styles.tile, styles.right]}>
          <Icon name="smile" size={26} color={colors.goldInk} />
        </View>
        <View style={styles.emblem}>
          <Icon name="chat" size={44} color={colors.primary} strokeWidth={1.6} />
        </View>
      </View>
      <Title style={styles.title}>{t.chatsEmptyTitle(name)}</Title>
      <Body style={styles.body}>{t.chatsEmptyBody}</Body>
      <View style={styles.buttons}>
        <Button label={t.newChat} onPress={go('/contacts')} />
        <Button variant="ghost" label={t.newGroup} onPress={go('/new-group')} />
        <Button variant="ghost" label={t.invite} onPress={() => shareText(t.inviteMessage, t)} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', padding: space(6) },
  tiles: { width: 196, alignItems: 'center', justifyContent: 'center' },
  tile: {
    position: 'absolute',
    width: 60,
    height: 60,
    borderRadius: radius.lg,
    alignItems: 'center',
    justifyContent: 'center',
  },
  left: { left: 6, bottom: 2, backgroundColor: colors.forestTint, transform: [{ rotate: '-10deg' }] },
  right: { right: 6, top: 2, backgroundColor: colors.goldTint, transform: [{ rotate: '10deg' }] },
  emblem: {
    width: 88,
    height: 88,
    borderRadius: radius.xl,
    borderWidth: 4,
    borderColor: colors.ground,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.tint,
  },
  title: { marginTop: space(5), fontSize: fs(26), textAlign: 'center' },
  body: { maxWidth: 320, marginTop: space(2), textAlign: 'center' },
  buttons: { width: '100%', maxWidth: 340, marginTop: space(6) },
});
