import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Icon, type IconName } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs } from '@/foundation/ui/theme';

interface ThinBarProps {
  icon: IconName;
  text: string;
  /** Shows the whole text instead of its first line. */
  whole?: boolean;
  hint?: string;
  onPress?: () => void;
  onLongPress?: () => void;
  /** Before the icon, and at the end of the bar. */
  start?: ReactNode;
  end?: ReactNode;
}

/** A one-line bar below the header with information about the chat. */
export function ThinBar({ icon, text, whole, hint, onPress, onLongPress, start, end }: ThinBarProps) {
  const content = (
    <>
      {start}
      <View>
        <Icon name={icon} size={fs(17)} color={colors.muted} strokeWidth={2} />
      </View>
      <View style={styles.texts}>
        <Text numberOfLines={whole ? undefined : 1} style={styles.text}>
          {text}
        </Text>
      </View>
      {end}
    </>
  );
  if (!onPress) return <View style={styles.bar}>{content}</View>;
  return (
    <Tap
      role="button"
      accessibilityHint={hint}
      delayLongPress={300}
      onPress={onPress}
      onLongPress={onLongPress}
      style={({ pressed }) => [styles.bar, pressed && styles.pressed]}
    >
      {content}
    </Tap>
  );
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 44,
    paddingHorizontal: 16,
    paddingVertical: 8,
    backgroundColor: colors.surface,
    borderBottomWidth: 1,
    borderBottomColor: colors.lineSoft,
    outlineOffset: -2,
  },
  pressed: { backgroundColor: colors.lineSoft },
  // As wide as the text, which may run in the opposite direction of the layout.
  texts: { flex: 1, alignItems: 'flex-start' },
  text: { maxWidth: '100%', fontFamily: fonts.bodyMedium, fontSize: fs(14), lineHeight: fs(19), color: colors.inkSoft },
});
