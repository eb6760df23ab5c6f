import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Icon, type IconName } from './icons/Icon';
import { Body, Tap } from './kit';
import { colors, fonts, fs, radius, space } from './theme';

interface DiscoverBlockProps {
  title: string;
  /** Text of the link to the full list. */
  all: string;
  onAll: () => void;
  /** Buttons beside the link. */
  actions?: ReactNode;
  /** Shown while the block is empty. It also links to the full list. */
  hint?: { icon: IconName; text: string } | false;
  children?: ReactNode;
}

/** Goes at the end of a row, so that the tab's round buttons don't cover its texts. */
export const RoomForButtons = () => <View style={styles.room} />;

/** A section of the discover tab: a selection, and a link to the full list. */
export const DiscoverBlock = ({ title, all, onAll, actions, hint, children }: DiscoverBlockProps) => (
  <View style={styles.block}>
    <View style={styles.top}>
      <Text role="heading" aria-level={2} style={styles.title}>
        {title}
      </Text>
      {actions}
      <Tap role="link" onPress={onAll} style={({ pressed }) => [styles.all, pressed && styles.pressed]}>
        <Text style={styles.link}>{all}</Text>
      </Tap>
    </View>
    {!!hint && (
      <Tap role="button" onPress={onAll} style={({ pressed }) => [styles.hint, pressed && styles.pressed]}>
        <Icon name={hint.icon} size={24} color={colors.primary} />
        <Body style={styles.hintText}>{hint.text}</Body>
        <RoomForButtons />
      </Tap>
    )}
    {children}
  </View>
);

const styles = StyleSheet.create({
  block: { gap: space(1) },
  top: { flexDirection: 'row', alignItems: 'center', paddingHorizontal: space(3) },
  title: { flexGrow: 1, fontFamily: fonts.bodyBold, fontSize: fs(13), color: colors.muted, textTransform: 'uppercase' },
  // A long text wraps beside the title.
  all: { flexShrink: 1, alignItems: 'flex-end', minHeight: 44, justifyContent: 'center', borderRadius: radius.sm },
  pressed: { opacity: 0.7 },
  link: { fontFamily: fonts.bodyBold, fontSize: fs(14.5), color: colors.primary },
  hint: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(4),
    padding: space(4),
    borderRadius: radius.lg,
    backgroundColor: colors.surface,
  },
  hintText: { flex: 1 },
  room: { width: 40 },
});
